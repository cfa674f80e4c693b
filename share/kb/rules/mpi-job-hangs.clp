(defrule mpi-job-hangs
  "The ranks of an MPI program reach each other, but the job doesn't end well."
  (object (is-a NODE) (node_id ?node))
  (exists (object (is-a MPI_JOB) (node_id ?node) (ends FALSE) (stderr "")))
  =>
  (make-instance of SIGN
    (id "mpi-job-hangs")
    (severity 50)
    (node_id ?node)
    (remedy-id "mpi-job-hangs-remedy")))
