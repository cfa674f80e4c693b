# Whole runs that are judged, with the installed programs, each case on a new cluster of four nodes.
#
#   SCRIPT            names the cases
#   SCRIPT CASE       runs one
#
# GORV_INSTALLATION names the installation; without it, it is build/gorv. A script defines its
# cases as functions, case_NAME, and ends with `run_case "$@"`.
set -euo pipefail

script=$(realpath "$0")
installation=$(realpath "${GORV_INSTALLATION:-$(dirname "$script")/../build/gorv}")

fail() { echo "$*" >&2; exit 1; }

nodes=(-f /run/cluster/nodes)

# run DEFINITION: on the standard error it may say only what `tolerated` holds.
run() {
    gorv "${nodes[@]}" -F "$1" -D t.db >out 2>err || fail "ended with $?:"$'\n'"$(cat out err)"
    ! grep -qvF "${tolerated:-nothing is tolerated}" err || fail "$(<err)"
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

# holds FILE TEXT: wherever its lines break.
holds() { [[ $(tr -s ' \n' ' ' <"$1") == *"$2"* ]] || fail "no \"$2\" in $1:"$'\n'"$(<"$1")"; }

# tool NAME: makes a script of the input, which all nodes find first.
tool() {
    mkdir -p bin
    { echo '#!/bin/bash'; cat; } >"bin/$1"
    chmod +x "bin/$1"
    [[ $PATH == "$PWD/bin:"* ]] || export PATH=$PWD/bin:$PATH
}

# The machine's real MPI. Other clusters on it have nodes of the same names, and all ranks share
# its processors.
use_mpi() {
    mkdir tmp
    export TMPDIR=$PWD/tmp OMPI_MCA_orte_tmpdir_base=$PWD/tmp
    export OMPI_MCA_btl_vader_backing_directory=$PWD/tmp
    export OMPI_MCA_hwloc_base_binding_policy=none OMPI_MCA_mpi_yield_when_idle=1
}

# The rest of the script runs a second time on the head node of the new cluster.
run_case() {
    (($#)) || { sed -n 's/^case_\(.*\)() {$/\1/p' "$0"; exit; }
    [[ -d /run/cluster ]] || exec "$(dirname "$script")/cluster" with 4 "$script" "$1"

    export GORV_TEST_INSTALL_ROOT=$installation PATH=$installation/bin:$PATH
    mkdir /run/work
    cd /run/work
    "case_$1"
}
