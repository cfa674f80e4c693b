#!/bin/sh
# sapro.sh TEST: a program of the sapro suite between the nodes of the run.
exec "${0%/*}/mpi_run.sh" sapro "$1"
