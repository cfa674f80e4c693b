(defrule shells-differ
  "Not all nodes of a role have the same shells."
  =>
  (compare-members (id "shells-differ") SHELLS-TOOL-SET toolnames))
