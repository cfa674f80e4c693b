; A node may know itself under a local address.
(defrule peer-address-differs
  "The nodes don't agree on the address of one of them."
  =>
  (do-for-all-instances ((?peer LINDLE)) TRUE
    (bind ?name (nth$ 1 ?peer:node_id))
    (add-value ?peer ?name (if (eq ?name ?peer:perspective-node_id) then any else ?peer:ip-address)
               ?peer:perspective-node_id))
  (compare-collected (id "peer-address-differs")))
