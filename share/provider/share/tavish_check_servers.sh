#!/bin/sh
# The servers of the parallel file system that this client knows, as
# "scratch-OST0001-osc-ffff8800 active.". What can't be asked is told on the error output.
exec "${0%/*}/ask_tool.sh" tavish check servers </dev/null
