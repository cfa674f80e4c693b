; Where MPI doesn't run on one of the nodes itself, that is what must be mended: the others
; aren't to blame. The facts of a run have the same row.
(defrule mpi-across-nodes
  "An MPI program doesn't run across nodes."
  (object (is-a PENNICK) (node_id ?node) (row-id $?row) (row-db $?db)
          (status ?status) (stderr ?error&:(or (neq ?error "") (eq ?status FAIL))))
  (not (and (object (is-a QUARRANT) (node_id ?broken) (valid_lines ?ranks&:(< ?ranks 2)))
            (object (is-a PENNICK) (node_id ?broken) (row-id $?row) (row-db $?db))))
  =>
  (make-instance of SIGN
    (id "mpi-across-nodes")
    (severity 75)
    (node_id ?node) (row-id ?row) (row-db ?db)
    (remedy-id "mpi-across-nodes-remedy")))
