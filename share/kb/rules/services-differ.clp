(defrule services-differ
  "A service isn't active that is on the other nodes of the role."
  =>
  (compare-units (id "services-differ") ".service"))
