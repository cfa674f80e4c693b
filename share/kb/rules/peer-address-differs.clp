; The facts are about the peers, and the finding about the node that has looked. It may know itself under
; a local address. Under that of another node it reaches only itself, so that is never the right one.
(defrule peer-address-differs
  "A node finds no address for another one, or not the one that its peers find."
  =>
  (bind ?row FALSE)
  (do-for-all-instances ((?peer LINDLE)) TRUE
    (if (neq ?row (create$ ?peer:row-id ?peer:row-db)) ; its peers follow each other
      then ; of a node in two collections that began in the same second one run will do
        (bind ?row (create$ ?peer:row-id ?peer:row-db))
        (bind ?node ?peer:perspective-node_id)
        (bind ?is-first (not (instance-existp (values-of ?node))))
        (bind ?names (names-of ?node))
        (bind ?view (make-instance of ROW (node_id ?node) (row-id ?peer:row-id) (row-db ?peer:row-db))))
    (bind ?name (nth$ 1 ?peer:node_id))
    (bind ?address (str-cat ?peer:ip-address))
    (if ?is-first
      then
        (add-value ?view ?name
          (if (member$ ?name ?names)
            then any
            else (if (eq 1 (str-index "127." ?address)) then (sym-cat ?address) else ?address)))))
  (compare-collected (id "peer-address-differs") needed))
