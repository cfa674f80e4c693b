#!/bin/sh
# ask_tool.sh TOOL [ARGUMENT...]: as run_tool.sh, for a tool whose errors are an answer too: no
# device, no right, no server. It fails only when the tool is killed before it has answered.
"${0%/*}/run_tool.sh" "$@"
status=$?
[ $status -le 128 ] || [ $status -gt 192 ] || exit $status
