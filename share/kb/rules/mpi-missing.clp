(defrule mpi-missing
  "There is no MPI on a node."
  (object (is-a QUARRANT|PENNICK) (node_id $?node) (row-id $?row) (row-db $?db)
          (stderr ?error&~""))
  =>
  (make-instance of SIGN
    (id "mpi-missing")
    (severity 75)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (remedy-id "mpi-missing-remedy")))
