(defrule mpi-job-hangs
  "The ranks of an MPI program reach each other, but the job doesn't end well."
  =>
  (bind ?alone (find-all-instances ((?run QUARRANT)) (and (not ?run:ends) (eq ?run:stderr ""))))
  (bind ?across (find-all-instances ((?run PENNICK)) (and (not ?run:ends) (eq ?run:stderr ""))))
  (progn$ (?run (create$ ?alone (explained-by-no-node ?across)))
    (make-instance of SIGN
      (id "mpi-job-hangs")
      (severity 50)
      (node_id (send ?run get-node_id))
      (row-id (send ?run get-row-id)) (row-db (send ?run get-row-db))
      (remedy-id "mpi-job-hangs-remedy"))))
