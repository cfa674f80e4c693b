(defrule libraries-differ
  "Programs don't find the same shared libraries on all nodes of a role."
  =>
  (compare-lists (id "libraries-differ") MARROCK libraries versions))
