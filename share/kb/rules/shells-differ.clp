; One that is there but broken is a finding of its own.
(defrule shells-differ
  "Not all nodes of a role have the same shells."
  =>
  (do-for-all-instances ((?node SHELLS-TOOL-SET)) TRUE
    (progn$ (?shell ?node:toolnames)
      (add-value ?node ?shell present))
    (progn$ (?shell (create$ ?node:broken ?node:broken-links ?node:unknown))
      (add-value ?node ?shell any))
    (add-value ?node "node" any)) ; it may have none
  (compare-collected (id "shells-differ")))
