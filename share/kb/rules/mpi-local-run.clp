(defrule mpi-local-run
  "An MPI program doesn't run on the node itself."
  (object (is-a QUARRANT) (node_id $?node) (row-id $?row) (row-db $?db)
          (stderr "") (valid_lines ?ranks&:(< ?ranks 2)) (mpi_path ?path))
  =>
  (make-instance of SIGN
    (id "mpi-local-run")
    (severity 75)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (message-args ?path)
    (short-message-id "mpi-local-run-short")
    (remedy-id "mpi-local-run-remedy")))
