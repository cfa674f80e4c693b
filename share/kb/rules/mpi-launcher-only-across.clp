(defrule mpi-launcher-only-across
  "No MPI program could be built for all nodes, so only the launcher was tested across them."
  (object (is-a PENNICK) (node_id $?node) (row-id $?row) (row-db $?db)
          (velloc_fabrics no) (status PASS) (stderr ""))
  =>
  (make-instance of SIGN
    (id "mpi-launcher-only-across")
    (node_id ?node) (row-id ?row) (row-db ?db)
    (remedy-id "mpi-launcher-only-remedy")))
