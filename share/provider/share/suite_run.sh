#!/bin/sh
# suite_run.sh PROVIDER PROGRAM [ARGUMENT...]: runs a program of an MPI suite as mpi_run.sh does. If
# it ends well with something else than figures in its table, all goes to the error output: the
# plug-ins would take a part of the table for the whole, or pass over the run.
provider=$1
shift
command -v mpirun >/dev/null 2>&1 || exec "${0%/*}/mpi_run.sh" "$@"

# A table goes from its titles to an empty line. Comments and the MPI library's messages may stand
# in it, but in one of sapro no character at which its plug-in gives up. No plug-in reads a barrier's.
is_readable() {
    LC_ALL=C awk -v provider="$provider" '
        /#bytes|#repetitions|^# *(Size|Avg|Overall)/ { in_table = 1 }
        !NF { in_table = 0; next }
        in_table && provider ~ /^sapro/ && /["()&|<~;]/ { spoilt = 1 }
        $1 ~ /^[#[]/ { next }
        { gsub(/nan|inf|Pass/, "") }
        /^[-+.0-9eE \t\r]*$/ { figures++; next }
        in_table { spoilt = 1 }
        END { exit spoilt || provider ~ /barrier/ && !figures }'
}

# It is ended shortly before the provider would be, with the same status, or what it has printed
# would be lost.
output=$(timeout $((${GORV_TIMEOUT:-1200} - 10)) "${0%/*}/mpi_run.sh" "$@")
status=$?
[ $status != 0 ] || printf '%s\n' "$output" | is_readable || exec >&2
printf '%s\n' "$output"
exit $status
