(defrule tools-differ
  "Not all nodes of a role have the same system tools."
  =>
  (compare-members (id "tools-differ") LARRAP-TOOL-SET toolnames))
