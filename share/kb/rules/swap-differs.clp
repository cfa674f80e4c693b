; The names of the units hold those of the disks, which differ from node to node.
(defrule swap-differs
  "Swap is on or off on a node, unlike on the other nodes of the role."
  =>
  (do-for-all-instances ((?node SYSCTL_STATUS)) (> (length$ ?node:service-names) 0)
    (bind ?swap off)
    (progn$ (?unit ?node:service-names)
      (if (and (str-index ".swap " (str-cat ?unit " "))
               (eq (nth$ ?unit-index ?node:active-states) "active"))
        then (bind ?swap on)))
    (add-value ?node "swap" ?swap))
  (compare-collected (id "swap-differs")))
