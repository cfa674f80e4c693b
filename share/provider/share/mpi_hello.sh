#!/bin/sh
# A rank of an MPI run that only shows that it has started, and where.
echo "Hello world: rank ${PMI_RANK:-${OMPI_COMM_WORLD_RANK:-0}} of ${PMI_SIZE:-${OMPI_COMM_WORLD_SIZE:-1}} running on $(hostname)"
