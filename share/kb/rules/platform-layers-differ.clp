(defrule platform-layers-differ
  "Not all nodes of a role say that they support the same platform layers."
  =>
  (compare-members (id "platform-layers-differ") KAVRO_CALDER_VERSION layer))
