(defrule mpi-across-nodes
  "An MPI program doesn't run across nodes."
  =>
  (progn$ (?run (explained-by-no-node
                  (find-all-instances ((?run PENNICK)) (or (neq ?run:stderr "") (eq ?run:status FAIL)))))
    (make-instance of SIGN
      (id "mpi-across-nodes")
      (severity 75)
      (node_id (send ?run get-node_id))
      (row-id (send ?run get-row-id)) (row-db (send ?run get-row-db))
      (remedy-id "mpi-across-nodes-remedy"))))
