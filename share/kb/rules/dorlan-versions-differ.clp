(defrule dorlan-versions-differ
  "Components of the former developer suite don't have the same versions on all nodes of a role."
  =>
  (compare-components (id "dorlan-versions-differ") DORLAN_VERSIONS))
