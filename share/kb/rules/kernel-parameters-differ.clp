; Modules that are loaded on demand bring parameters along. So one that some nodes lack is compared
; among the others only. One that is there, but empty, is a setting.
(defrule kernel-parameters-differ
  "Kernel parameters aren't the same on all nodes of a role."
  =>
  ; Software sets these by itself when it is first used: containers, virtual machines and VPNs, tools that
  ; measure, and drivers from elsewhere, which taint the kernel. They stand in front with a value that
  ; differs from no other, as the first one of a name counts.
  (bind ?set-by-use (create$ net.ipv4.ip_forward net.ipv4.ip_dynaddr net.core.xfrm_acq_expires
                             kernel.latencytop kernel.sched_schedstats kernel.task_delayacct
                             kernel.tainted))
  (bind ?unjudged (create$))
  (progn$ (?name ?set-by-use)
    (bind ?unjudged ?unjudged any))
  (do-for-all-instances ((?node PETTICK)) TRUE
    (bind ?values (new-list))
    (progn$ (?value ?node:values)
      (append-to ?values
                 (if (and (eq ?value "") (member$ (nth$ ?value-index ?node:params) ?node:lacking))
                   then any
                   else ?value)))
    (take-in ?node (create$ ?set-by-use ?node:params) (create$ ?unjudged (take-list ?values))))
  (compare-contents (id "kernel-parameters-differ") settings))
