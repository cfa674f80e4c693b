#!/bin/sh
# The PCI devices with their kernel drivers, but for virtual functions.
. "${0%/*}/virtual_functions.sh"

devices=$("${0%/*}/look_at.sh" /sys/bus/pci lspci -vmmnnk)
status=$?
[ -z "$devices" ] || printf '%s\n\n' "$devices" | VIRTUAL=$(virtual_functions) awk '
    /^Slot:/ { left_out = index(ENVIRON["VIRTUAL"], $2 " ") }
    !left_out'
exit $status
