#!/bin/sh
# quillon.sh TEST: a program of the quillon suite between the nodes of the run.
# Its plug-in knows only one word for what is missing, be it the program or the launcher.
for program in "quillon_$1" mpirun; do
    if ! command -v "$program" >/dev/null 2>&1; then
        echo "$program: GORV_LOCATION_NOT_FOUND" >&2
        exit 0
    fi
done
exec "${0%/*}/mpi_run.sh" "quillon_$1"
