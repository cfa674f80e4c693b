#!/bin/sh
# look_at.sh PLACE TOOL [ARGUMENT...]: as run_tool.sh, for a tool that ends with 1 where it has nothing to
# look at, and where there is no such PLACE. That is as if it were missing.
place=$1
shift
"${0%/*}/run_tool.sh" "$@"
status=$?
[ $status != 1 ] || [ -e "$place" ] || exec "${0%/*}/not_found.sh" "$1"
exit $status
