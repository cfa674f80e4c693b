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
      (message-args (listed ?failed:names (length$ ?failed:names))
                    (listed ?failed:reasons (length$ ?failed:reasons)))
      (short-message-id "mpi-benchmark-failed-short") (short-message-args (listed ?failed:names 3))
      (remedy-id "mpi-benchmark-failed-remedy"))
    (unmake-instance ?failed)))
