; A node may have several boards; the first that its firmware lists is the main one.
(defrule mainboard-differs
  "Not all nodes of a role have the same mainboard."
  =>
  (do-for-all-instances ((?board MOTHERBOARD)) TRUE
    (add-value ?board "mainboard" ?board:product-name))
  (compare-collected (id "mainboard-differs")))
