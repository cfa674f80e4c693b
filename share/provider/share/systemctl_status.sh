#!/bin/sh
# The units of the service manager. The tool ends with 1 where none runs, which is no failure, but
# also where one doesn't answer: that ends with 2 here.
#
# Below them stand those that are started at boot: "cron.service wanted". In place of that word is
# "skipped" where a condition has kept it from starting, and "restarting" for a service that has
# ended several times, and again within the last ten seconds.
manager() { "${0%/*}/run_tool.sh" systemctl "$@"; }

manager list-units --all --plain --full --no-pager
status=$?
[ $status != 1 ] || [ ! -d /run/systemd/system ] || status=2

set -f
set -- $(manager list-dependencies --all --plain --full --no-pager default.target 2>/dev/null |
    awk 'NF == 1 && /^ *[^- ].*\.(service|mount|automount)$/')
[ $# = 0 ] || manager show -p Id -p NRestarts -p ActiveEnterTimestampMonotonic -p ConditionResult \
    -p ConditionTimestampMonotonic "$@" 2>/dev/null | awk -F = -v uptime="$(cat /proc/uptime)" '
    { value[$1] = $2 }
    function tell() {
        state = "wanted"
        if (value["ConditionResult"] == "no" && value["ConditionTimestampMonotonic"] > 0)
            state = "skipped"
        if (value["NRestarts"] > 2 && uptime - value["ActiveEnterTimestampMonotonic"] / 1000000 < 10)
            state = "restarting"
        print value["Id"], state
        split("", value)
    }
    /^$/ { tell() }
    END { tell() }'
exit $status
