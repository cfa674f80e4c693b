#!/bin/sh
# modinfo.sh DRIVER...: what the files of kernel drivers say about them, each followed by an
# empty line. Ends with 1 when one of them is missing.
status=0
for driver; do
    "${0%/*}/run_tool.sh" modinfo "$driver" && echo || status=$?
done
exit $status
