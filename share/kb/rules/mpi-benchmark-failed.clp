(deffunction add-failed-benchmark (?run ?name)
  (bind ?reason
    (str-cat ?name (if (= (send ?run get-exit-code) 124)
                     then " (it ran out of time)"
                     else (str-cat " (exit status " (send ?run get-exit-code) ")"))))
  (bind ?nodes (sort is-after (suspects-of ?run)))
  (bind ?failed (get-instance FAILED_BENCHMARKS ?nodes))
  (send ?failed put-node_id ?nodes)
  (if (not (member$ ?reason (send ?failed get-reasons)))
    then
      (send ?failed put-reasons (send ?failed get-reasons) ?reason)
      (send ?failed put-row-id (send ?failed get-row-id) (send ?run get-row-id))
      (send ?failed put-row-db (send ?failed get-row-db) (send ?run get-row-db)))
  (if (not (member$ ?name (send ?failed get-names)))
    then (send ?failed put-names (send ?failed get-names) ?name)))

(defrule mpi-benchmark-failed
  "MPI benchmarks ended with an error or ran out of time."
  (exists (object (is-a BENCH) (stderr "") (result FAIL)))
  =>
  (do-for-all-instances ((?run BENCH)) (and (eq ?run:stderr "") (eq ?run:result FAIL))
    (bind ?name (lowcase ?run:provider))
    (if (not (leave-changed-run ?run ?name)) then (add-failed-benchmark ?run ?name)))
  (do-for-all-instances ((?failed FAILED_BENCHMARKS)) TRUE
    (make-instance of SIGN
      (id "mpi-benchmark-failed")
      (severity 50)
      (node_id ?failed:node_id) (row-id ?failed:row-id) (row-db ?failed:row-db)
      (message-args (listed ?failed:reasons (length$ ?failed:reasons)))
      (short-message-id "mpi-benchmark-failed-short") (short-message-args (listed ?failed:names 3))
      (remedy-id "mpi-benchmark-failed-remedy"))
    (unmake-instance ?failed)))
