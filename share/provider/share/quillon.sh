#!/bin/sh
# quillon.sh TEST: a program of the quillon suite between the nodes of the run.
. "${0%/*}/benchmark.sh"

program=$(find_program "quillon_$1" "quillon_$1" "osu_$1") || exit 0
case $1 in
bw | latency | mbw_mr | bibw) full_table= ;;
*) full_table=-f ;;
esac
exec "${0%/*}/suite_run.sh" "quillon_$1" "$program" $full_table $(arguments "quillon_$1")
