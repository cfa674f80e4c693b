; One finding a node: a suite that isn't installed lacks some thirty programs.
(defrule mpi-benchmark-missing
  "The programs of an MPI benchmark suite can't be run on a node."
  (object (is-a NODE) (node_id ?node))
  (exists (object (is-a BENCH) (node_id $? ?node $?) (stderr ~"")))
  =>
  (make-instance of SIGN
    (id "mpi-benchmark-missing")
    (node_id ?node)
    (remedy-id "mpi-benchmark-missing-remedy")))
