#!/bin/sh
# The node's network adapters, each value on a line of its own below its key. Virtual ones are
# left out, as they belong to no device or come and go, and so are those at USB: the board's
# management controller plugs one in, whose name holds its address.
. "${0%/*}/virtual_functions.sh"

for adapter in /sys/class/net/*; do
    [ -e "$adapter/device" ] && [ "$(cat "$adapter/type")" = 1 ] || continue
    ! is_virtual_function "$adapter/device" || continue
    [ ! -e "$adapter/master/device" ] || continue # a virtual machine's own, behind one of its host's
    case $(cat "$adapter/phys_port_name" 2>/dev/null) in *vf[0-9]*) continue ;; esac # stands for one
    case $(readlink -f "$adapter/device") in */usb[0-9]*) continue ;; esac
    printf 'DEVICE ID\n%s\n' "${adapter##*/}"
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
