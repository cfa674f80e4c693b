#!/bin/sh
# The PCI devices with their kernel drivers, but for virtual functions. On a machine without such a
# bus the tool ends with 1.
. "${0%/*}/virtual_functions.sh"

devices=$("${0%/*}/run_tool.sh" lspci -vmmnnk)
status=$?
[ -z "$devices" ] || printf '%s\n\n' "$devices" | VIRTUAL=$(virtual_functions) awk '
    /^Slot:/ { left_out = index(ENVIRON["VIRTUAL"], $2 " ") }
    !left_out'
exit $status
