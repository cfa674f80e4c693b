#!/bin/sh
# An MPI run on this node alone, below the path of the launcher. That it fails is what the
# analysis wants to know, and no failure of this check.
. "${0%/*}/mpi_greetings.sh"

separator="****************************************"
if lack=$(compile); then
    printf '%s\n' "$(command -v mpirun)" "$separator"
    if link_program; then
        run_program >"$scratch/output"
        status=$?
        cat "$scratch/output"
        [ "$(grep -c "Hello world: rank" "$scratch/output")" -lt 2 ] || say_how_it_ended $status
    fi
elif command -v mpirun >/dev/null && ! takes_temporary_files; then
    printf '%s\n' "$(command -v mpirun)" "$separator"
else # rules/mpi-launcher-only.clp reads this
    printf '%s\n' "$(command -v mpirun) (alone: $lack)" "$separator"
    run_launcher_only
fi
exit 0
