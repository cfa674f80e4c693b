(defrule mpi-benchmark-missing
  "The programs of an MPI benchmark suite can't be run on a node."
  (object (is-a BENCH) (node_id $?node) (row-id $?row) (row-db $?db)
          (provider ?benchmark) (stderr ~""))
  =>
  (make-instance of SIGN
    (id "mpi-benchmark-missing")
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args ?benchmark)
    (short-message-id "mpi-benchmark-missing-short")
    (remedy-id "mpi-benchmark-missing-remedy")))
