#!/bin/sh
# The node's NVMe disks, each value on a line of its own below its key. Those reached over
# a network are left out: their address holds that of the node.
. "${0%/*}/virtual_functions.sh"

# Those of each model one after the other.
disks() {
    for disk in /sys/class/nvme/*; do
        echo "$(cat "$disk/model" 2>/dev/null) $(sizes "$disk") $disk"
    done | LC_ALL=C sort | sed 's/.* //'
}

# Of the namespaces, which are nvme0n1 or nvme0c0n1; the first number need not be the disk's.
sizes() { cat "$1"/nvme*n*/size 2>/dev/null | paste -sd+ -; }

number=0
for disk in $(disks); do
    [ "$(cat "$disk/transport" 2>/dev/null)" = pcie ] && ! is_virtual_function "$disk/device" || continue
    # The kernel may count in another order each time, but the address stays.
    if has_made_up_address "$disk/device"; then
        printf 'DEVICE ID\nnvme-%s\n' $((number += 1))
    else
        printf 'DEVICE ID\n%s\n' "$(cat "$disk/address")"
    fi
    model=$(cat "$disk/model")
    printf 'DEVICE MODEL\n%s\nDEVICE LABEL\n%s\n' "$model" "$model"
    printf 'DEVICE STATE\n%s\n' "$(cat "$disk/state")"
    is_virtual_machine || printf 'DEVICE FW\n%s\n' "$(cat "$disk/firmware_rev")"
    blocks=$(sizes "$disk")
    printf 'DEVICE CAPACITY\n%s\n' "$(((${blocks:-0}) / 1953125))" # of 512 bytes, in GB
done
exit 0
