; Nodes without the hardware lister tell less, so these are compared among themselves.
(defrule hardware-differs
  "The hardware isn't the same on all nodes of a role."
  =>
  (do-for-all-instances ((?node ORRIN)) TRUE
    (bind ?at (member$ source-product ?node:keys))
    (take-in ?node ?node:keys ?node:values (if ?at then (nth$ ?at ?node:values) else "")))
  (compare-contents (id "hardware-differs")))
