#!/bin/sh
# The servers of the parallel file system that this client knows, as
# "scratch-OST0001-osc-ffff8800 active.". What can't be asked is told on the error output.
"${0%/*}/run_tool.sh" tavish check servers </dev/null
exit 0
