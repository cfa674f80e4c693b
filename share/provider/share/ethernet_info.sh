#!/bin/sh
# The node's network adapters, each value on a line of its own below its key. They are known by their
# PCI addresses, as the kernel names them in the order in which it meets them; the label is the name.
# Virtual ones are left out, as they belong to no device or come and go, and so are those at USB: the
# board's management controller plugs one in, whose name holds its address.
. "${0%/*}/virtual_functions.sh"

for adapter in /sys/class/net/*; do
    [ -e "$adapter/device" ] && [ "$(cat "$adapter/type")" = 1 ] || continue
    ! is_virtual_function "$adapter/device" || continue
    [ ! -e "$adapter/master/device" ] || continue # a virtual machine's own, behind one of its host's
    case $(cat "$adapter/phys_port_name" 2>/dev/null) in *pf[0-9]*) continue ;; esac # stands for a function
    case $(readlink -f "$adapter/device") in */usb[0-9]*) continue ;; esac
    id=${adapter##*/}
    address=$(readlink -f "$adapter/device" |
        sed -En 's#.*/([0-9a-f]{4,}:[0-9a-f]{2}:[0-9a-f]{2}\.[0-7])(/.*)?$#\1#p')
    if [ "$address" ] && ! has_made_up_address "$adapter/device"; then
        id=$address
        # Some have several ports there.
        set -- "$adapter"/device/net/*
        port=$(cat "$adapter/dev_port" 2>/dev/null)
        [ $# = 1 ] || [ "${port:-0}" = 0 ] || id=$address/$port
    fi
    printf 'DEVICE ID\n%s\nDEVICE LABEL\n%s\n' "$id" "${adapter##*/}"
    printf 'DEVICE STATE\n%s\n' "$(cat "$adapter/operstate")"
    if [ -r "$adapter/device/vendor" ]; then
        printf 'DEVICE VENDOR\n%s\n' "$(cat "$adapter/device/vendor")"
        printf 'DEVICE MODEL\n%s\n' "$(cat "$adapter/device/vendor" "$adapter/device/device" | paste -sd: -)"
    fi
    # Mbit/s; an adapter without a link has none.
    case $(cat "$adapter/speed" 2>/dev/null) in
    [0-9]*) printf 'DEVICE SPEED\n%s\n' "$(cat "$adapter/speed")" ;;
    esac
done
exit 0
