(defrule mpi-across-nodes
  "An MPI program doesn't run across nodes."
  (object (is-a PENNICK) (node_id $?node) (row-id $?row) (row-db $?db) (stderr "") (status FAIL))
  =>
  (make-instance of SIGN
    (id "mpi-across-nodes")
    (severity 75)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (remedy-id "mpi-across-nodes-remedy")))
