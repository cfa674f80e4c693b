; Where MPI doesn't run on the node itself, that is what must be mended.
(defrule mpi-across-nodes
  "An MPI program doesn't run across nodes."
  (object (is-a PENNICK) (node_id ?node) (row-id $?row) (row-db $?db)
          (status ?status) (stderr ?error&:(or (neq ?error "") (eq ?status FAIL))))
  (not (object (is-a QUARRANT) (node_id ?node) (stderr ~"")))
  (not (object (is-a QUARRANT) (node_id ?node) (valid_lines ?ranks&:(< ?ranks 2))))
  =>
  (make-instance of SIGN
    (id "mpi-across-nodes")
    (severity 75)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (remedy-id "mpi-across-nodes-remedy")))
