; The hardware lister may list other disks than the kernel does, or none.
(defrule disk-count-differs
  "Not all nodes of a role have the same number of disks."
  =>
  (do-for-all-instances ((?node DISK_COUNT)) (is-among ?node providers orrin)
    (take-in ?node (create$ "number of disks") (create$ ?node:disk-count) ?node:source))
  (compare-contents (id "disk-count-differs")))
