#!/bin/sh
# An MPI run on this node alone, below the path of the launcher.
command -v mpirun
echo "****************************************"
exec "${0%/*}/mpi_run.sh" "${0%/*}/mpi_hello.sh"
