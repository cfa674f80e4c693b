#!/bin/sh
# mpi_run.sh PROGRAM [ARGUMENT...]: runs an MPI program, one rank on each node of the run; on a
# node alone, two ranks there. Where the launcher is missing it says so, and doesn't fail.
if ! launcher=$(command -v mpirun); then
    "${0%/*}/not_found.sh" mpirun
    exit 0
fi
VELLOC_DEBUG=5 # the library tells which fabric it uses
export VELLOC_DEBUG

# A launcher refuses to start below another one, as where an MPI program checks its nodes.
[ -z "$PMIX_RANK" ] ||
    unset $(env | sed -En 's/^((OMPI|PMIX)_[A-LN-Z][A-Za-z0-9_]*|OMPI_MCA_(ess|orte)[A-Za-z0-9_]*)=.*/\1/p')

# For launchers that mistrust administrators, or more ranks than processors.
OMPI_ALLOW_RUN_AS_ROOT=1
OMPI_ALLOW_RUN_AS_ROOT_CONFIRM=1
OMPI_MCA_rmaps_base_oversubscribe=1
OMPI_MCA_rmaps_base_no_oversubscribe=0 # a site may forbid it; both would be an error
OMPI_MCA_rmaps_base_mapping_policy=node
PRTE_MCA_rmaps_default_mapping_policy=node:oversubscribe # the same for Open MPI 5
export OMPI_ALLOW_RUN_AS_ROOT OMPI_ALLOW_RUN_AS_ROOT_CONFIRM PRTE_MCA_rmaps_default_mapping_policy
export OMPI_MCA_rmaps_base_oversubscribe OMPI_MCA_rmaps_base_no_oversubscribe OMPI_MCA_rmaps_base_mapping_policy

# And for those that wouldn't let ranks on other nodes find the libraries of a loaded module.
[ -z "$LD_LIBRARY_PATH" ] ||
    export OMPI_MCA_mca_base_env_list="${OMPI_MCA_mca_base_env_list:-LD_LIBRARY_PATH}"

# In a batch job a launcher would put the ranks on the job's nodes, whichever are meant here. And
# one that is still told to ask the batch system would queue a job of its own.
batch=$(env | sed -En 's/^((SLURM|SLURMD|PBS)_[A-Za-z0-9_]*)=.*/\1/p
                       s/^(HYDRA_BOOTSTRAP|HYDRA_LAUNCHER)=(slurm|pbs)$/\1/p')
[ -z "$batch" ] || unset $batch HYDRA_LAUNCHER_EXTRA_ARGS

. "${0%/*}/scratch.sh"
if [ -n "$GORV_DP_NODEFILE" ]; then
    sed 's/#.*//; s/^[[:blank:]]*//; s/[[:blank:]].*//; /^$/d' "$GORV_DP_NODEFILE"
else
    printf 'localhost\nlocalhost\n'
fi >"$scratch/hosts"

# The launcher's last words are waited for, but not what it leaves behind, such as a kept SSH connection.
end="mpi_run.sh: the launcher has ended"
exec 3>&1
{
    trap : HUP INT TERM
    "$launcher" -machinefile "$scratch/hosts" -n "$(wc -l <"$scratch/hosts")" "$@" 2>&1 >&3 3>&-
    echo $? >"$scratch/status"
    echo "$end"
} | (trap '' HUP INT TERM && exec sed -u "/^$end\$/Q; /$end\$/ { s///; q }" >&2 3>&-)
exit "$(cat "$scratch/status")"
