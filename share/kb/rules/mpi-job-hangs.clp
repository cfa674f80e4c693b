(defrule mpi-job-hangs
  "The ranks of an MPI program reach each other, but the job doesn't end well."
  =>
  (bind ?alone (find-all-instances ((?run QUARRANT)) (and (not ?run:ends) (eq ?run:stderr ""))))
  (bind ?across (find-all-instances ((?run PENNICK)) (and (not ?run:ends) (eq ?run:stderr ""))))
  (bind ?nodes (create$))
  (progn$ (?run (create$ ?alone (unexplained-runs ?across ?alone)))
    (bind ?node (nth$ 1 (send ?run get-node_id)))
    (if (not (member$ ?node ?nodes))
      then
        (bind ?nodes ?nodes ?node)
        (make-instance of SIGN
          (id "mpi-job-hangs")
          (severity 50)
          (node_id ?node)
          (row-id (send ?run get-row-id)) (row-db (send ?run get-row-db))
          (remedy-id "mpi-job-hangs-remedy")))))
