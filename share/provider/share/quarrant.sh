#!/bin/sh
# An MPI run on this node alone, below the path of the launcher. That it fails is what the
# analysis wants to know, and no failure of this check.
. "${0%/*}/mpi_greetings.sh"

separator="****************************************"
if lack=$(compile); then
    printf '%s\n' "$(command -v mpirun)" "$separator"
    link_program && run_program
else # rules/mpi-launcher-only.clp reads this
    printf '%s\n' "$(command -v mpirun) (alone: $lack)" "$separator"
    run_launcher_only
fi
exit 0
