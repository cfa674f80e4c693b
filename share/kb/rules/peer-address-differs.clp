; A node may know itself under a local address. The fact is about the peer, the finding about the
; node that looked.
(defrule peer-address-differs
  "The nodes don't agree on the address of one of them."
  =>
  (bind ?row FALSE)
  (do-for-all-instances ((?peer LINDLE)) TRUE
    (bind ?node ?peer:perspective-node_id)
    (if (neq ?row (create$ ?peer:row-id ?peer:row-db)) ; its peers follow each other
      then
        (bind ?row (create$ ?peer:row-id ?peer:row-db))
        (bind ?run (run-of ?peer))
        (bind ?view (view-of ?node ?run))
        (if (not (instance-existp ?view))
          then
            (make-instance ?view of VIEW
              (viewer ?node) (node_id ?node) (run ?run) (facts ?view)
              (row-id ?peer:row-id) (row-db ?peer:row-db)))
        (bind ?view (instance-address ?view)))
    (bind ?name (nth$ 1 ?peer:node_id))
    (bind ?address (str-cat ?peer:ip-address))
    (if (is-called ?node ?name) then (send ?view put-viewer ?name))
    (append-to (send ?view get-peers) ?name)
    (append-to (send ?view get-addresses)
      (if (is-called ?node ?name)
        then any
        ; Under a local address of another node it reaches only itself.
        else (if (eq 1 (str-index "127." ?address)) then (sym-cat ?address) else ?address))))
  (do-for-all-instances ((?view VIEW)) TRUE
    (send ?view put-kind (sym-cat (kind-in-run (node-of ?view)) " " ?view:run))
    (send ?view put-names (take-list ?view:peers))
    (send ?view put-values (take-list ?view:addresses)))
  ; Whom no other finds was reached all the same, by whoever has started the run. But a node that finds
  ; nobody may be on one machine with all of them. Alike nodes must find it, but for "localhost", which
  ; may have no name there. Other ones needn't, but mustn't take its name for their own.
  (do-for-all-instances ((?view VIEW))
    (and (runs-programs (nth$ 1 ?view:node_id))
         (not (member$ localhost (create$ ?view:viewer ?view:names)))
         (not (any-instancep ((?other VIEW))
                (and (= ?other:run ?view:run) (stringp (address-seen ?other ?view:viewer))))))
    (bind ?kinds (create$))
    (do-for-all-instances ((?other VIEW))
      (and (= ?other:run ?view:run) (neq ?other:viewer ?view:viewer)
           (not (member$ ?other:kind ?kinds))
           (or (address-seen ?other ?view:viewer)
               (and (eq ?other:kind ?view:kind) (eq ?view:node_id (create$ ?view:viewer))))
           (finds-some ?other))
      (bind ?kinds ?kinds ?other:kind)
      (make-instance of CONTENT
        (kind ?other:kind) (names ?view:viewer) (values "reachable"))))
  ; What no node of a kind finds others may know: it stands beside them then, without a vote. Only
  ; where programs run the nodes must know each other.
  (bind ?kinds (create$))
  (do-for-all-instances ((?view VIEW)) (not (member$ ?view:kind ?kinds))
    (bind ?kinds ?kinds ?view:kind)
    (progn$ (?name ?view:names)
      (bind ?kind (sym-cat (kind-in-run (symbol-to-instance-name (sym-cat ?name))) " " ?view:run))
      (if (and (neq ?kind ?view:kind) (runs-programs ?name))
        then
          (make-instance of CONTENT
            (kind ?kind) (names ?name) (values (nth$ ?name-index ?view:values))))))
  (compare-contents (id "peer-address-differs") needed))
