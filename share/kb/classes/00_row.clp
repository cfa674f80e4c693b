; What the facts of all plug-ins have in common. The files of this folder are loaded in
; the order of their names, so this one comes first.
;
; A plug-in's records only reach the rules through the classes and slots that are defined
; here.

; A fact that comes from stored output: its nodes, the option set that the provider ran with, the
; time, the rows and their databases. When one of the rows has failed, no rule sees it: see
; failed_run.clp.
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

; One that rules see all the same, as it tells of the failure itself or holds what several providers
; have told. For any other verdict they must ask is-known.
(defclass LASTING_ROW (is-a ROW))
