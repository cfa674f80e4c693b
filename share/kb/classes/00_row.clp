; What the facts of all plug-ins have in common. The files of this folder are loaded in
; the order of their names, so this one comes first.
;
; A plug-in's records only reach the rules through the classes and slots that are defined
; here.

; A fact that comes from stored output: its nodes, the option set that the provider ran with, the
; time, the rows and their databases. Results that tell nothing make no other facts than those of
; failed_run.clp. More is known of the first row:
;
;     (run-of FACT)         the same number for what nodes have told together, 0 for one alone
;     (collection-of FACT)  when its collection began
(defclass ROW
  (is-a USER)
  (multislot node_id)
  (slot option-id)
  (slot timestamp)
  (multislot row-id)
  (multislot row-db)
  (slot stderr (default "")))

; One that is compared between the nodes of a role.
(defclass NODE_ROW
  (is-a ROW)
  (slot subcluster)
  (slot architecture)
  (multislot role))
