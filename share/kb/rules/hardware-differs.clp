; Nodes without the hardware lister tell less, so these are compared among themselves. Of many
; differences a message shows the first, so the totals stand in front.
(defrule hardware-differs
  "The hardware isn't the same on all nodes of a role."
  =>
  (do-for-all-instances ((?node ORRIN)) TRUE
    (bind ?at (member$ source-product ?node:keys))
    (bind ?totals (create$))
    (bind ?sums (create$))
    (progn$ (?key (create$ memory-total cpu-sockets cpu-threads))
      (bind ?total (member$ ?key ?node:keys))
      (if ?total
        then (bind ?totals ?totals ?key) (bind ?sums ?sums (nth$ ?total ?node:values))))
    (take-in ?node (create$ ?totals ?node:keys) (create$ ?sums ?node:values) (if ?at then (nth$ ?at ?node:values) else "")))
  (compare-contents (id "hardware-differs")))
