; Nodes without the hardware lister tell less, and its versions name parts in other ways, so only
; those with the same one are compared in all. Totals come from the kernel on every node. Of many
; differences a message shows the first, so they stand in front.
(defrule hardware-differs
  "The hardware isn't the same on all nodes of a role."
  =>
  (bind ?sources (create$))
  (do-for-all-instances ((?node ORRIN)) (not (member$ (send ?node get-lister) ?sources))
    (bind ?sources ?sources (send ?node get-lister)))
  (do-for-all-instances ((?node ORRIN)) TRUE
    (bind ?totals (create$))
    (bind ?sums (create$))
    (bind ?compared (create$))
    (progn$ (?key (create$ memory-total cpu-sockets cpu-threads))
      (bind ?total (member$ ?key ?node:keys))
      (if ?total
        then
          (bind ?totals ?totals ?key)
          (bind ?sums ?sums (nth$ ?total ?node:values))
          (bind ?compared ?compared any)))
    (if (> (length$ ?sources) 1)
      then (take-in ?node ?totals ?sums)
      else (bind ?compared ?sums))
    (take-in ?node (create$ ?totals ?node:keys) (create$ ?compared ?node:values)
             "all of" (send ?node get-lister)))
  (compare-contents (id "hardware-differs")))
