; A host of the run; its instance bears its name: [node1]. Two lists name providers.
; providers: those that printed anything there. unknown: those that plug-ins read, but that have told
; nothing of it.
(defclass HOST
  (is-a USER)
  (multislot node_id)
  (multislot alias)
  (slot subcluster (default ""))
  (slot architecture (default ""))
  (multislot role)
  (multislot providers)
  (multislot unknown)
  (multislot row-id)
  (multislot row-db))

; One that is judged. The others are in other node groups, but may be part of a run across nodes.
(defclass NODE (is-a HOST))

; The name of the HOST that a fact is about.
(deffunction node-of (?fact)
  (symbol-to-instance-name (sym-cat (nth$ 1 (send ?fact get-node_id)))))

; All names of a node.
(deffunction names-of (?node)
  (bind ?host (symbol-to-instance-name (sym-cat ?node)))
  (create$ ?node (if (instance-existp ?host) then (send ?host get-alias) else (create$))))

; Whether one of the providers is in that list of a fact's node. The nodes are made last, so this is
; for the actions of a rule.
(deffunction is-among (?fact ?list $?providers)
  (bind ?node (node-of ?fact))
  (and (instance-existp ?node) (share-a-member ?providers (send ?node (sym-cat get- ?list)))))

; Whether what the providers tell of a fact's node can be judged, be it nothing: no disk, no port.
(deffunction is-known (?fact $?providers) (not (is-among ?fact unknown ?providers)))
