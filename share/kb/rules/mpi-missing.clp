(defrule mpi-missing
  "There is no MPI on a node, or its launcher fails."
  (object (is-a QUARRANT) (node_id $?node) (row-id $?row) (row-db $?db) (stderr ~""))
  =>
  (make-instance of SIGN
    (id "mpi-missing")
    (severity 75)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (remedy-id "mpi-missing-remedy")))
