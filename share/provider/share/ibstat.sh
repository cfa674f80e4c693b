#!/bin/sh
# The host channel adapters with their ports. Rates are cut to whole numbers: the plug-in
# would pass over an adapter with "Rate: 2.5" or "Rate: 40 (FDR10)".
set -- /sys/class/infiniband/*
[ -e "$1" ] || exit 0
report=$("${0%/*}/run_tool.sh" ibstat)
status=$?
[ -z "$report" ] || printf '%s\n' "$report" | sed 's/\(Rate: [0-9]*\).*/\1/'
exit $status
