(defrule visualization-differs
  "Visualization tools don't have the same versions on all nodes of a role."
  =>
  (compare-lists (id "visualization-differs") PELLOW-TOOL-SET toolnames versions))
