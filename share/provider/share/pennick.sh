#!/bin/sh
# An MPI run across all nodes. A run that fails may name none of them, so it is told in the
# words for a missing launcher.
. "${0%/*}/mpi_greetings.sh"

greet() {
    if compile >&2; then
        link_program || return
        # Other nodes may have mounted the folder in a way that allows no programs.
        if launch_command test -x "$scratch/mpi_hello"; then
            run_program
            return
        fi
    fi
    echo "[0] MPI startup(): no data transfer mode" # the fabric is "no"
    run_launcher_only
}

# A launcher may end well although no rank has started, or all of them on one node.
all_have_greeted() {
    hosts=$(sed -n 's/.*Hello world: rank [0-9]* of [0-9]* running on //p' "$scratch/output" | sort -u | wc -l)
    nodes=$(sed 's/#.*//' "$GORV_DP_NODEFILE" | grep -c '[^[:space:]]')
    [ "$hosts" -ge "$nodes" ] && return
    echo "ranks have greeted from $hosts of $nodes nodes" >&2
    return 1
}

greet >"$scratch/output"
status=$?
if all_have_greeted; then
    say_how_it_ended $status
else
    echo "mpirun failed, or missing Velloc runtime environment" >&2
fi
cat "$scratch/output"
