(defrule services-differ
  "A service that runs on other nodes of the role doesn't run on one."
  =>
  (compare-units (id "services-differ") ".service"))
