#!/bin/sh
# quillon.sh TEST: a program of the quillon suite between the nodes of the run.
. "${0%/*}/benchmark.sh"

# The plug-in knows only one word for what is missing, be it the program or the launcher.
program=$(find_program "quillon_$1" "quillon_$1" "osu_$1") || exit 0
if ! command -v mpirun >/dev/null 2>&1; then
    echo "mpirun: GORV_LOCATION_NOT_FOUND" >&2
    exit 0
fi
case $1 in
bw | latency | mbw_mr | bibw) full_table= ;;
*) full_table=-f ;;
esac
exec "${0%/*}/suite_run.sh" "quillon_$1" "$program" $full_table $(arguments "quillon_$1")
