(defrule languages-differ
  "Not all nodes of a role have the same compilers and interpreters."
  =>
  (compare-members (id "languages-differ") QUINDLE toolnames))
