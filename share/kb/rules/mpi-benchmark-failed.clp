(defrule mpi-benchmark-failed
  "MPI benchmarks ended with an error, ran out of time or printed no figures."
  =>
  (report-benchmarks (id "mpi-benchmark-failed") 50 (failed-mpi-benchmarks FALSE)))
