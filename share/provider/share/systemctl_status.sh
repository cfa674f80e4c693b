#!/bin/sh
# The units of the service manager: its list, and below that what it knows of services, mounts,
# swap and targets, with the time since the machine's start. Nothing is judged here.
manager() { "${0%/*}/look_at.sh" /run/systemd/system systemctl "$@"; }

manager list-units --all --plain --full --no-pager || exit
command -v systemctl >/dev/null && [ -d /run/systemd/system ] || exit 0 # which has been said

echo
sed 's/^/Uptime=/' /proc/uptime
manager show -p UserspaceTimestampMonotonic
echo
manager show --all -p Id -p Type -p UnitFileState -p WantedBy -p RequiredBy -p TriggeredBy \
    -p ConditionResult -p Result -p Restart -p RestartUSec -p NRestarts -p UtmpIdentifier \
    -p StateChangeTimestampMonotonic -p ActiveEnterTimestampMonotonic \
    "*.service" "*.mount" "*.automount" "*.swap" "*.target" | sed '/=$/d'
