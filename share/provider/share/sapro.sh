#!/bin/sh
# sapro.sh TEST: a program of the sapro suite between the nodes of the run.
. "${0%/*}/benchmark.sh"

test=$1

# The plug-in takes a pair from the table of ranks, which only some MPI libraries print.
print_ranks() {
    echo "[0] MPI startup(): Rank Pid Node name Pin cpu"
    sed 's/#.*//' "$GORV_DP_NODEFILE" | awk 'NF { print "[0] MPI startup():", rank++, "-", $1, "-" }'
}

# Prints the table of a pair as the plug-in reads it: that of pingpong with a column "Group".
# Fails where it would find no figures.
print_table() {
    awk -v test="$test" '
        BEGIN { pingpong = test == "pingpong" }
        /Benchmarking/ { title = NR }
        /#bytes/ && (pingpong || title && NR == title + 3) {
            in_table = 1
            add_group = pingpong && !/Group/
            if (add_group) $0 = "Group " $0
        }
        in_table && /^[ \t]*[0-9]/ {
            if (add_group) $0 = "0 " $0
            rows += NF >= 4 + pingpong
        }
        { print }
        END { exit (rows < 3 - pingpong) }'
}

# A pair without figures leaves no fact, so only the exit status can tell of it.
case $test in
pingpong | uniband) is_pair=true ;;
*) is_pair=false ;;
esac

if ! program=$(find_program "sapro_$test" sapro); then
    ! $is_pair || exit 127
    exit 0
fi
set -- "${0%/*}/suite_run.sh" "sapro_$test" "$program" $(arguments "sapro_$test" "$test")
$is_pair || exec "$@"

output=$("$@")
status=$?
if [ $status != 0 ]; then
    printf '%s\n' "$output"
    exit $status
fi
print_ranks
printf '%s\n' "$output" | print_table && exit
echo "sapro_$test: no table of figures" >&2
exit 1
