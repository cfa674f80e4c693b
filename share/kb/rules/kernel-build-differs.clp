; A node that doesn't tell its kernel's options has nothing to compare.
(defrule kernel-build-differs
  "The kernel isn't built alike on all nodes of a role."
  =>
  (do-for-all-instances ((?node CADDOW)) (> (length$ ?node:params) 0)
    (take-in ?node ?node:params ?node:values))
  (compare-contents (id "kernel-build-differs")))
