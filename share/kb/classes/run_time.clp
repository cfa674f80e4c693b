; When nodes ran something together. All results that the same nodes told in the same collection have
; the same run, a number that rises with time; a provider may have run several rounds there. Its name
; holds the number of the row's database, and the row's id: [run/1/7].
(defclass RUN_TIME
  (is-a USER)
  (slot collection (default 0)) ; when it began
  (slot run)
  (slot round)
  (slot has-changed (default FALSE))) ; a node was taken out since, or checked again without the others

(defclass DATABASE
  (is-a USER)
  (slot path)
  (slot number))

; The name for what a fact's first row tells of. For a node alone there is no such instance.
(deffunction time-of-run (?fact)
  (bind ?path (sym-cat (nth$ 1 (send ?fact get-row-db))))
  (symbol-to-instance-name
    (sym-cat run/ (do-for-instance ((?database DATABASE)) (eq (sym-cat ?database:path) ?path)
                    ?database:number)
             / (nth$ 1 (send ?fact get-row-id)))))

; When the collection began in which nodes told it together, or 0.
(deffunction collection-of (?fact)
  (bind ?time (time-of-run ?fact))
  (if (instance-existp ?time) then (send ?time get-collection) else 0))

; What nodes told together has the same number, which is 0 for what each told alone.
(deffunction run-of (?fact)
  (bind ?time (time-of-run ?fact))
  (if (instance-existp ?time) then (send ?time get-run) else 0))

; One node is enough to make a run fail. Where that one may have been mended or taken out since,
; nobody knows whether the others can run together: then this says so, and returns TRUE.
(deffunction leave-changed-run (?fact ?provider)
  (bind ?time (time-of-run ?fact))
  (if (and (instance-existp ?time) (send ?time get-has-changed))
    then
      (add-untold ?fact ?provider "it failed with other nodes or before a repair, so run it again")
      TRUE))

; Of the MPI runs across nodes in which something is wrong, those that no node explains which has the
; same alone: that is what must be mended, and the others of its run aren't to blame. Whether they can run
; together is unknown. The facts of a run come from one row.
(deffunction unexplained-runs (?runs ?alone)
  (bind ?nodes (create$))
  (progn$ (?run ?alone) (bind ?nodes ?nodes (send ?run get-node_id)))
  (bind ?explained (create$))
  (progn$ (?run ?runs)
    (if (share-a-member (send ?run get-node_id) ?nodes)
      then
        (add-untold ?run pennick "a node can't run programs: test again when it can, or without it")
        (bind ?explained ?explained (list-key (send ?run get-row-id) (send ?run get-row-db)))))
  (bind ?unexplained (create$))
  (progn$ (?run ?runs)
    (if (not (or (member$ (list-key (send ?run get-row-id) (send ?run get-row-db)) ?explained)
                 (leave-changed-run ?run pennick)))
      then (bind ?unexplained ?unexplained ?run)))
  ?unexplained)

; The nodes that a failed run tells of. Of two nodes, one that has run well with another, then or later,
; isn't to blame, unless both have.
(deffunction suspects-of (?run)
  (bind ?suspects (create$))
  (bind ?nodes (send ?run get-node_id))
  (bind ?collection (collection-of ?run))
  (if (= (length$ ?nodes) 2)
    then
      (progn$ (?node ?nodes)
        (if (not (any-instancep ((?other BENCH))
                   (and (eq ?other:result PASS) (eq ?other:stderr "") (eq ?other:provider (send ?run get-provider))
                        (eq ?other:option-id (send ?run get-option-id))
                        (member$ ?node ?other:node_id) (>= (collection-of ?other) ?collection))))
          then (bind ?suspects ?suspects ?node))))
  (if (= (length$ ?suspects) 0) then ?nodes else ?suspects))
