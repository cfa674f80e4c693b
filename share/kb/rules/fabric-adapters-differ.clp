(defrule fabric-adapters-differ
  "Not all nodes of a role have the same fabric adapters."
  =>
  (compare-facts (id "fabric-adapters-differ") lspci FABRIC_DEVICE slot model))
