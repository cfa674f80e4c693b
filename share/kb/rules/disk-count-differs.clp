(defrule disk-count-differs
  "Not all nodes of a role have the same number of disks."
  =>
  (compare-values (id "disk-count-differs") DISK_COUNT disk-count "number of disks"))
