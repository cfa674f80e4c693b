#!/bin/sh
# sapro.sh TEST: a program of the sapro suite between the nodes of the run. The table of
# pingpong only counts when it has a column "Group".
exec "${0%/*}/mpi_run.sh" sapro "$1"
