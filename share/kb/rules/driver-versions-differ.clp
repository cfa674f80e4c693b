(defrule driver-versions-differ
  "Drivers of fabric adapters don't have the same version on all nodes of a role."
  =>
  (compare-facts (id "driver-versions-differ") modinfo DRIVER driver_name version
                 provider modinfo))
