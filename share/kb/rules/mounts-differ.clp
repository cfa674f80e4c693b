(defrule mounts-differ
  "A file system that other nodes of the role have isn't mounted on one."
  =>
  (compare-units (id "mounts-differ") ".mount"))
