#!/bin/sh
# quillon.sh TEST: a program of the quillon suite between the nodes of the run.
if ! command -v "quillon_$1" >/dev/null 2>&1; then
    echo "quillon_$1: GORV_LOCATION_NOT_FOUND" >&2
    exit 0
fi
exec "${0%/*}/mpi_run.sh" "quillon_$1"
