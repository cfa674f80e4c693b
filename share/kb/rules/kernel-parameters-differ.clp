; Modules that are loaded on demand bring parameters along. So one that some nodes lack is compared
; among the others only, and "" is a value of its own just where all nodes have the parameter.
(defrule kernel-parameters-differ
  "Kernel parameters aren't the same on all nodes of a role."
  =>
  (bind ?lacking (create$)) ; somewhere; each node lists the parameters of all in the same order
  (do-for-all-instances ((?node PETTICK)) (member$ extra ?node:status-list)
    (progn$ (?status ?node:status-list)
      (if (and (eq ?status extra) (not (member$ ?status-index ?lacking)))
        then (bind ?lacking ?lacking ?status-index))))
  (do-for-all-instances ((?node PETTICK)) TRUE
    (bind ?values (new-list))
    (progn$ (?value ?node:values)
      (append-to ?values
                 (if (and (eq ?value "") (member$ ?value-index ?lacking)) then any else ?value)))
    (take-in ?node ?node:params (take-list ?values)))
  (compare-contents (id "kernel-parameters-differ") settings))
