(defrule visualization-differs
  "Visualization tools don't have the same versions on all nodes of a role."
  =>
  (do-for-all-instances ((?node PELLOW-TOOL-SET)) TRUE
    (progn$ (?tool ?node:toolnames) ; called as its provider
      (add-told ?node ?tool (nth$ ?tool-index ?node:versions) ?tool)))
  (compare-collected (id "visualization-differs")))
