(defrule mounts-differ
  "A file system isn't mounted that is on the other nodes of the role."
  =>
  (compare-units (id "mounts-differ") ".mount"))
