#!/bin/sh
# The bandwidth of the file system. A run without any output would leave no fact, so its errors
# count as output.
output=$("${0%/*}/run_benchmark.sh" corvle 2>&1)
status=$?
# The plug-in wants two blanks around each figure of the table, and wide figures leave one.
printf '%s\n' "$output" | sed '/^[[:blank:]0-9]*$/s/[0-9]\{1,\}/  &  /g'
exit $status
