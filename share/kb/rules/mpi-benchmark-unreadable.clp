; A barrier sends no messages of any size, and only tables by size are read.
(defrule mpi-benchmark-unreadable
  "An MPI benchmark has ended well, but printed no figures."
  (object (is-a BENCH) (node_id $?node) (row-id $?row) (row-db $?db)
          (provider ?benchmark&:(not (str-index "BARRIER" ?benchmark)))
          (stderr "") (result PASS) (values) (bandwidth) (latency))
  =>
  (make-instance of SIGN
    (id "mpi-benchmark-unreadable")
    (severity 50)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args (lowcase ?benchmark))
    (remedy-id "mpi-benchmark-unreadable-remedy")))
