; A node of the cluster; its instance bears its name: [node1]. providers: those that printed
; anything there.
(defclass NODE
  (is-a USER)
  (multislot node_id)
  (slot subcluster (default ""))
  (slot architecture (default ""))
  (multislot role)
  (multislot providers)
  (multislot row-id)
  (multislot row-db))
