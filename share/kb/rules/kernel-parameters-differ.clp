(defrule kernel-parameters-differ
  "Kernel parameters aren't the same on all nodes of a role."
  =>
  (compare-lists (id "kernel-parameters-differ") PETTICK params values settings))
