; One finding for all: a suite that isn't installed lacks some thirty programs.
(defrule mpi-benchmark-missing
  "Programs of the MPI benchmark suites are missing."
  (exists (object (is-a BENCH) (stderr ~"")))
  =>
  (do-for-instance ((?run BENCH)) (neq ?run:stderr "")
    (bind ?row ?run:row-id)
    (bind ?db ?run:row-db))
  (bind ?benchmarks (create$))
  (bind ?nodes (create$))
  (do-for-all-instances ((?run BENCH)) (neq ?run:stderr "")
    (if (not (member$ (lowcase ?run:provider) ?benchmarks))
      then (bind ?benchmarks ?benchmarks (lowcase ?run:provider))))
  ; A run that another node has started may be without it for that one's sake.
  (do-for-all-instances ((?host HOST)) (share-a-member ?host:without-program ?benchmarks)
    (bind ?nodes ?nodes ?host:node_id))
  (make-instance of SIGN
    (id "mpi-benchmark-missing")
    (node_id ?nodes) (row-id ?row) (row-db ?db)
    (message-args (listed ?benchmarks (length$ ?benchmarks)))
    (short-message-id "mpi-benchmark-missing") (short-message-args (listed ?benchmarks 3))
    (remedy-id "mpi-benchmark-missing-remedy")))
