#!/bin/sh
# Which Python interpreters there are, on the error output, and the versions that the package
# manager has of them.
for python in python2 python3; do
    ! command -v $python >/dev/null 2>&1 || $python --version >&2 </dev/null
done
"${0%/*}/run_tool.sh" conda list --full-name python --json </dev/null
