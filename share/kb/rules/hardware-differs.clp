(defrule hardware-differs
  "The hardware isn't the same on all nodes of a role."
  =>
  (compare-lists (id "hardware-differs") ORRIN keys values))
