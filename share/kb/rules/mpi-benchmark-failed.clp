(defrule mpi-benchmark-failed
  "An MPI benchmark ended with an error or ran out of time."
  (object (is-a BENCH) (name ?run) (row-id $?row) (row-db $?db)
          (provider ?benchmark) (stderr "") (exit-code ?status) (result FAIL))
  =>
  (if (not (leave-changed-run ?run (lowcase ?benchmark)))
    then
      (make-instance of SIGN
        (id "mpi-benchmark-failed")
        (severity 50)
        (node_id (suspects-of ?run)) (row-id ?row) (row-db ?db)
        (message-args (lowcase ?benchmark)
          (if (= ?status 124) then "it ran out of time" else (str-cat "exit status " ?status)))
        (short-message-id "mpi-benchmark-failed-short") (short-message-args (lowcase ?benchmark))
        (remedy-id "mpi-benchmark-failed-remedy"))))
