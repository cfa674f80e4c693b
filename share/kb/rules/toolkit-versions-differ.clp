(defrule toolkit-versions-differ
  "Compilers and their libraries don't have the same versions on all nodes of a role."
  =>
  (compare-components (id "toolkit-versions-differ") PARVEX_VERSIONS))
