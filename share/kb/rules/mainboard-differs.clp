(defrule mainboard-differs
  "Not all nodes of a role have the same mainboard."
  =>
  (compare-values (id "mainboard-differs") MOTHERBOARD product-name "mainboard"))
