#!/bin/sh
# look_at.sh PLACE TOOL [ARGUMENT...]: as run_tool.sh, for a tool that ends with 1 on machines without what it
# looks at, where there is no such file or folder either. There the answer is: nothing.
place=$1
shift
"${0%/*}/run_tool.sh" "$@"
status=$?
[ $status != 1 ] || [ -e "$place" ] || exit 0
exit $status
