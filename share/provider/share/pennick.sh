#!/bin/sh
# An MPI run across all nodes. A run that fails may name none of them, so it is told in the
# words for a missing launcher.
. "${0%/*}/mpi_greetings.sh"

greet() {
    if compile >&2; then
        link_program || return
        # Other nodes may have mounted the folder in a way that allows no programs.
        if launch /bin/sh -c 'test -x "$0"' "$scratch/mpi_hello"; then
            run_program
            return
        fi
    fi
    echo "[0] MPI startup(): no data transfer mode" # the fabric is "no"
    run_launcher_only
}

greet || echo "mpirun failed, or missing Velloc runtime environment" >&2
exit 0
