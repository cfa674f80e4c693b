(defrule kernel-build-differs
  "The kernel isn't built alike on all nodes of a role."
  =>
  (compare-lists (id "kernel-build-differs") CADDOW params values))
