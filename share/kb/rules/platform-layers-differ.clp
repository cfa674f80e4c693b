(defrule platform-layers-differ
  "Not all nodes of a role say that they satisfy the same layers of the platform specification."
  =>
  (compare-members (id "platform-layers-differ") KAVRO_CALDER_VERSION layer))
