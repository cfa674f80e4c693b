(defrule mpi-across-nodes
  "An MPI program doesn't run across nodes."
  =>
  (progn$ (?run (unexplained-runs
                  (find-all-instances ((?run PENNICK))
                    (and (or (neq ?run:stderr "") (eq ?run:status FAIL))
                         (is-known ?run pennick))) ; else it is of an earlier collection
                  (find-all-instances ((?run QUARRANT)) (< ?run:valid_lines 2))))
    (make-instance of SIGN
      (id "mpi-across-nodes")
      (severity 75)
      (node_id (send ?run get-node_id))
      (row-id (send ?run get-row-id)) (row-db (send ?run get-row-db))
      (remedy-id "mpi-across-nodes-remedy"))))
