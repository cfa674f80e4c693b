#!/bin/sh
# The host channel adapters with their ports. Where the tool is missing or tells nothing, it is
# what the kernel tells, in the tool's form.
. "${0%/*}/virtual_functions.sh"

# value FILE [OTHERWISE]
value() { grep . "$1" 2>/dev/null || echo "${2:-unknown}"; }
guid() { echo "0x$(value "$1" 0 | tr -d :)"; }

print_port() {
    case $(value "$1/state") in
    *DOWN) state=Down ;;
    *INIT) state=Initializing ;;
    *ARMED) state=Armed ;;
    *ACTIVE*) state=Active ;;
    *) state='???' ;;
    esac
    printf '\tPort %s:\n' "${1##*/}"
    printf '\t\t%s\n' \
        "State: $state" \
        "Physical state: $(value "$1/phys_state" | sed 's/^[0-9]*: //')" \
        "Rate: $(value "$1/rate" 0)" \
        "Base lid: $(($(value "$1/lid" 0)))" \
        "LMC: $(value "$1/lid_mask_count" 0)" \
        "SM lid: $(($(value "$1/sm_lid" 0)))" \
        "Capability mask: $(value "$1/cap_mask")" \
        "Port GUID: 0x$(value "$1/gids/0" | cut -d: -f5- | tr -d :)" \
        "Link layer: $(value "$1/link_layer")"
}

print_adapter() {
    echo "CA '${1##*/}'"
    printf '\t%s\n' \
        "CA type: $(value "$1/hca_type")" \
        "Number of ports: $(ls "$1/ports" 2>/dev/null | wc -l)" \
        "Firmware version: $(value "$1/fw_ver")" \
        "Hardware version: $(value "$1/hw_rev")" \
        "Node GUID: $(guid "$1/node_guid")" \
        "System image GUID: $(guid "$1/sys_image_guid")"
    for port in "$1"/ports/*; do
        [ ! -e "$port" ] || print_port "$port"
    done
}

set -- /sys/class/infiniband/*
[ -e "$1" ] || exit 0
virtual=$(for adapter; do ! is_virtual_function "$adapter/device" || printf '%s' "'${adapter##*/}'"; done)
if ! report=$("${0%/*}/run_tool.sh" ibstat) || [ -z "$report" ]; then
    report=$(for adapter; do print_adapter "$adapter"; done)
fi
! is_virtual_machine || report=$(printf '%s\n' "$report" | grep -v "Firmware version:")
# The plug-in can't read "Rate: 2.5", "Rate: 40 (FDR10)", a physical state of several words, nor a
# port without its link layer, which older tools don't tell.
printf '%s\n' "$report" | VIRTUAL=$virtual awk '
    function end_port() { if (is_last_line) print "\t\tLink layer: unknown" }
    !/Link layer:/ { end_port() }
    /^CA / { left_out = index(ENVIRON["VIRTUAL"], $2) }
    { is_last_line = !left_out && /Port GUID:/ }
    !left_out
    END { end_port() }' | sed '
    s/\(Rate: [0-9]*\).*/\1/
    :join
    s/\(Physical state: [^ ]*\) /\1_/
    t join'
