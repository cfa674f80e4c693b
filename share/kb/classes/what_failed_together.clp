; MPI benchmarks that have failed on the same nodes: one without MPI spoils some fifty. It builds on
; run_time.clp and uniformity_of_pairs.clp.
(defclass FAILED_BENCHMARKS
  (is-a USER)
  (pattern-match non-reactive)
  (multislot node_id)
  (multislot row-id)
  (multislot row-db)
  (multislot names)
  (multislot reasons))

(deffunction add-failed-benchmark (?run ?name)
  (bind ?status (send ?run get-exit-code))
  (bind ?reason (if (= ?status 124) then "it ran out of time" else (str-cat "exit status " ?status)))
  (bind ?nodes (sort is-after (suspects-of ?run)))
  (bind ?failed (get-instance FAILED_BENCHMARKS ?nodes))
  (send ?failed put-node_id ?nodes)
  (send ?failed put-row-id (send ?failed get-row-id) (send ?run get-row-id))
  (send ?failed put-row-db (send ?failed get-row-db) (send ?run get-row-db))
  (if (not (member$ ?name (send ?failed get-names)))
    then (send ?failed put-names (send ?failed get-names) ?name))
  (if (not (member$ ?reason (send ?failed get-reasons)))
    then (send ?failed put-reasons (sort is-after (send ?failed get-reasons) ?reason))))
