#!/bin/sh
# The state of each port of the fabric adapters.
for port in /sys/class/infiniband/*/ports/*; do
    [ -e "$port" ] || continue
    adapter=${port%/ports/*}
    echo "####LOOKING AT PORT ${port##*/}####"
    "${0%/*}/ask_tool.sh" tarnsmaquery -o portinfo -h "${adapter##*/}" -p "${port##*/}" || exit
    echo "####END PORT ${port##*/}####"
done
exit 0
