; A node may know itself under a local address.
(defrule peer-address-differs
  "The nodes don't agree on the address of one of them."
  =>
  (do-for-all-instances ((?peer LINDLE)) (neq ?peer:perspective-node_id (nth$ 1 ?peer:node_id))
    (add-value ?peer (nth$ 1 ?peer:node_id) ?peer:ip-address ?peer:perspective-node_id))
  (compare-collected (id "peer-address-differs")))
