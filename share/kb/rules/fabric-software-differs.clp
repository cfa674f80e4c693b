(defrule fabric-software-differs
  "The fabric's software doesn't have the same version on all nodes of a role."
  =>
  (compare-values (id "fabric-software-differs") SORREL_CONFIG ofed-version "the version"))
