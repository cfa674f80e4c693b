#!/bin/sh
# An MPI run on this node alone, below the path of the launcher. That it fails is what the
# analysis wants to know, and no failure of this check.
command -v mpirun
echo "****************************************"
"${0%/*}/mpi_greetings.sh"
exit 0
