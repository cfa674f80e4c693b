#!/bin/sh
# mpi_run.sh PROGRAM [ARGUMENT...]: runs an MPI program, one rank on each node of the run; on a
# node alone, two ranks there. Where the launcher or the program is missing it says so in
# words that the analysis knows, and doesn't fail.
if ! command -v mpirun >/dev/null 2>&1 || ! command -v "$1" >/dev/null 2>&1; then
    echo "$1: missing Velloc runtime environment" >&2
    exit 0
fi
VELLOC_DEBUG=5 # the library tells which fabric it uses
export VELLOC_DEBUG

# For launchers that mistrust administrators, or more ranks than processors.
OMPI_ALLOW_RUN_AS_ROOT=1
OMPI_ALLOW_RUN_AS_ROOT_CONFIRM=1
OMPI_MCA_rmaps_base_oversubscribe=1
OMPI_MCA_rmaps_base_mapping_policy=node
export OMPI_ALLOW_RUN_AS_ROOT OMPI_ALLOW_RUN_AS_ROOT_CONFIRM
export OMPI_MCA_rmaps_base_oversubscribe OMPI_MCA_rmaps_base_mapping_policy

[ -n "$GORV_DP_NODEFILE" ] || exec mpirun -n 2 "$@"

hosts=$(mktemp) || exit
trap 'rm -f "$hosts"' EXIT
trap 'exit 1' HUP INT TERM
sed 's/#.*//; s/^[[:blank:]]*//; s/[[:blank:]].*//; /^$/d' "$GORV_DP_NODEFILE" >"$hosts"
mpirun -machinefile "$hosts" -n "$(wc -l <"$hosts")" "$@"
