(defrule mpi-benchmark-unreadable
  "An MPI benchmark has ended well, but printed no figures."
  (object (is-a BENCH) (name ?run) (node_id $?node) (row-id $?row) (row-db $?db)
          (provider ?benchmark) (stderr "") (result PASS) (values) (bandwidth) (latency))
  =>
  (if (and (is-without-table ?run) (not (leave-changed-run ?run (lowcase ?benchmark))))
    then
      (make-instance of SIGN
        (id "mpi-benchmark-unreadable")
        (severity 50)
        (node_id ?node) (row-id ?row) (row-db ?db)
        (message-args (lowcase ?benchmark))
        (remedy-id "mpi-benchmark-unreadable-remedy"))))
