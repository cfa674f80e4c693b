(defrule dorlan-versions-differ
  "The data-parallel compiler and its libraries don't have the same versions on all nodes of a role."
  =>
  (compare-lists (id "dorlan-versions-differ") DORLAN_VERSIONS toolnames versions))
