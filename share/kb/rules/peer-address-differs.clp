; A node may know itself under a local address. The fact is about the peer, the finding about the
; node that looked, and what it saw last counts.
(defrule peer-address-differs
  "The nodes don't agree on the address of one of them."
  =>
  (do-for-all-instances ((?peer LINDLE)) TRUE
    (bind ?view (symbol-to-instance-name (sym-cat "view of " ?peer:perspective-node_id)))
    (bind ?time (collection-of ?peer))
    (if (not (instance-existp ?view))
      then (make-instance ?view of ROW (node_id ?peer:perspective-node_id) (timestamp -1)))
    (if (> ?time (send ?view get-timestamp))
      then
        (send ?view put-timestamp ?time)
        (send ?view put-row-id ?peer:row-id)
        (send ?view put-row-db ?peer:row-db)))
  (do-for-all-instances ((?peer LINDLE)) TRUE
    (bind ?node ?peer:perspective-node_id)
    (bind ?view (symbol-to-instance-name (sym-cat "view of " ?node)))
    (bind ?name (nth$ 1 ?peer:node_id))
    (if (= (collection-of ?peer) (send ?view get-timestamp))
      then (add-value ?view ?name (if (eq ?name ?node) then any else ?peer:ip-address))))
  (compare-collected (id "peer-address-differs")))
