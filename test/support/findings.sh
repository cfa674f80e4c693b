# Whole runs that are judged, each case on a new cluster of four nodes.
. "$(dirname "${BASH_SOURCE[0]}")/cases.sh"

cluster_size=4
set_up() { export GORV_TEST_INSTALL_ROOT=$installation PATH=$installation/bin:$PATH; }

nodes=(-f /run/cluster/nodes)

# The standard error may only name nodes that no other one is like, and say what `tolerated` holds.
errors_are_fine() {
    ! grep -qvF -e "Nothing that differs can be seen on " -e "${tolerated:-nothing is tolerated}" err || fail "$(<err)"
}

# run DEFINITION
run() {
    gorv "${nodes[@]}" -F "$1" -D t.db >out 2>err || fail "ended with $?:"$'\n'"$(cat out err)"
    errors_are_fine
}

# The numbered items of a report, one a line: "TEXT (NODES)".
items() {
    sed -n '/^ *Remedy:/,/ nodes\?: /{/ nodes\?: /!d}; /^ *[0-9]\+\. /,/ nodes\?: /p' "$1" | tr -s '\n ' ' ' |
        sed 's/ [0-9]\+ nodes\?: \([^ ]*\)\.site\.org/ (\1)\n/g' |
        sed 's/^ [0-9]*\. \(.* Message: \)\?//; /^ *$/d' | sort
}

# same_items FILE ITEMS: in any order.
same_items() {
    [[ $(items "$1") == "$(sort <<<"$2")" ]] ||
        fail "wanted in $1:"$'\n'"$2"$'\n'"got:"$'\n'"$(items "$1"; cat gorv_results.log gorv_execution_warnings.log
                                                       gorvdb -D t.db --stderr-match '.+' | tail -n 100)"
}

# finds DEFINITION ISSUES [WARNINGS]: the items on the screen and in the warnings log.
finds() {
    run "$1"
    same_items out "$2"
    same_items gorv_execution_warnings.log "${3:-}"
}

# Where one node can't run MPI programs.
together_unknown="Data is missing from pennick (a node can't run programs alone, or was tested again since). (Node[1-4])"

# The machine's real MPI. Other clusters on it have nodes and processes of the same names and numbers,
# and all ranks share its processors.
use_mpi() {
    mkdir tmp
    export TMPDIR=$PWD/tmp OMPI_MCA_orte_tmpdir_base=$PWD/tmp
    export PRTE_MCA_prte_tmpdir_base=$PWD/tmp # the same for Open MPI 5
    export OMPI_MCA_btl_vader_backing_directory=$PWD/tmp
    export OMPI_MCA_hwloc_base_binding_policy=none OMPI_MCA_mpi_yield_when_idle=1
}
