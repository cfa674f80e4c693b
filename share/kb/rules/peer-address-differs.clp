; A node may know itself under a local address. The fact is about the peer, the finding about the
; node that looked.
(defrule peer-address-differs
  "The nodes don't agree on the address of one of them."
  =>
  (do-for-all-instances ((?peer LINDLE)) TRUE
    (bind ?node ?peer:perspective-node_id)
    (bind ?view (symbol-to-instance-name (sym-cat "view of " ?node)))
    (if (not (instance-existp ?view))
      then (make-instance ?view of ROW (node_id ?node) (row-id ?peer:row-id) (row-db ?peer:row-db)))
    (bind ?name (nth$ 1 ?peer:node_id))
    (add-value ?view ?name (if (eq ?name ?node) then any else ?peer:ip-address)))
  (compare-collected (id "peer-address-differs")))
