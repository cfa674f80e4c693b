# Whole runs of the installed programs, in cases: what each script of them begins with.
#
#   SCRIPT            names the cases
#   SCRIPT CASE       runs one
#
# GORV_INSTALLATION names the installation; without it, it is build/gorv. A script defines its cases
# as functions, case_NAME, and ends with `run_case "$@"`.
set -euo pipefail

script=$(realpath "$0")
source=$(realpath "$(dirname "$script")/..")
export GORV_INSTALLATION=$(realpath "${GORV_INSTALLATION:-$source/build/gorv}")
installation=$GORV_INSTALLATION

# The script may set these: how many nodes a case has besides the head node (without any, it runs on
# this machine as it is), and what is done in its empty working directory before it.
cluster_size=0
set_up() { :; }

fail() { echo "$*" >&2; exit 1; }

# same WHAT WANTED GOT
same() { [[ $3 == "$2" ]] || fail "$1: wanted"$'\n'"$2"$'\n'"got"$'\n'"$3"; }

# same_text FILE: it holds what stands on standard input, and nothing else.
same_text() {
    local difference
    difference=$(diff - "$1") || fail "$1 isn't as wanted (<):"$'\n'"$difference"
}

# holds FILE TEXT: wherever its lines break.
holds() { tr -s ' \n' ' ' <"$1" | grep -F -- "$2" >/dev/null || fail "no \"$2\" in $1:"$'\n'"$(head -c 5k "$1")"; }

# has FILE TEXT: letter for letter, within one line.
has() { grep -qF -- "$2" "$1" || fail "no \"$2\" in $1:"$'\n'"$(head -c 5k "$1")"; }
lacks() { ! grep -F -- "$2" "$1" >/dev/null || fail "\"$2\" in $1:"$'\n'"$(head -c 5k "$1")"; }

# tool NAME: makes a script of the input, which all nodes find first.
tool() {
    mkdir -p bin
    { echo '#!/bin/bash'; cat; } >"bin/$1"
    chmod +x "bin/$1"
    [[ $PATH == "$PWD/bin:"* ]] || export PATH=$PWD/bin:$PATH
}

# With nodes, the script runs a second time on the head node of a new cluster.
run_case() {
    (($#)) || { sed -n 's/^case_\(.*\)() {$/\1/p' "$script"; exit; }
    if [[ -d /run/cluster ]]; then
        mkdir /run/work
        cd /run/work
    elif ((cluster_size)); then
        exec "$source/test/cluster" with $cluster_size "$script" "$1"
    else
        directory=$(mktemp -d)
        trap 'rm -rf "$directory"' EXIT
        cd "$directory"
    fi
    set_up
    "case_$1"
}
