(defrule mpi-benchmark-missing
  "Programs of the MPI benchmark suites are missing."
  =>
  (report-benchmarks (id "mpi-benchmark-missing") 25 (failed-mpi-benchmarks TRUE)))
