(defrule drivers-differ
  "Not all nodes of a role have loaded the same drivers of fabric adapters."
  =>
  (compare-facts (id "drivers-differ") lsmod DRIVER driver_name presence provider lsmod))
