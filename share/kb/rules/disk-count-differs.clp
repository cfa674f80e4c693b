(defrule disk-count-differs
  "Not all nodes of a role have the same number of disks."
  =>
  (do-for-all-instances ((?node DISK_COUNT)) (has-printed ?node orrin)
    (add-value ?node "number of disks" ?node:disk-count))
  (compare-collected (id "disk-count-differs")))
