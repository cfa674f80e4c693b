; Modules that are loaded on demand bring parameters along. So one that some nodes lack is compared
; among the others only. One that is there, but empty, is a setting.
(defrule kernel-parameters-differ
  "Kernel parameters aren't the same on all nodes of a role."
  =>
  (do-for-all-instances ((?node PETTICK)) TRUE
    (bind ?values (new-list))
    (progn$ (?value ?node:values)
      (append-to ?values
                 (if (and (eq ?value "") (member$ (nth$ ?value-index ?node:params) ?node:lacking))
                   then any
                   else ?value)))
    (take-in ?node ?node:params (take-list ?values)))
  (compare-contents (id "kernel-parameters-differ") settings))
