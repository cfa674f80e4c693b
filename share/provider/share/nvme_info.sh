#!/bin/sh
# The node's NVMe disks, each value on a line of its own below its key. Those reached over
# a network are left out: their address holds that of the node.
. "${0%/*}/virtual_functions.sh"

for disk in /sys/class/nvme/*; do
    [ "$(cat "$disk/transport" 2>/dev/null)" = pcie ] && ! is_virtual_function "$disk/device" || continue
    # The address stays when the kernel counts in another order. But some hypervisors make one up for
    # each machine, on a bus with an identity of its own.
    case $(readlink -f "$disk/device") in
    */*-*-*-*-*/pci*) id=${disk##*/} ;;
    *) id=$(cat "$disk/address") ;;
    esac
    printf 'DEVICE ID\n%s\n' "$id"
    model=$(cat "$disk/model")
    printf 'DEVICE MODEL\n%s\nDEVICE LABEL\n%s\n' "$model" "$model"
    printf 'DEVICE STATE\n%s\n' "$(cat "$disk/state")"
    printf 'DEVICE FW\n%s\n' "$(cat "$disk/firmware_rev")"
    # Namespaces are nvme0n1 or nvme0c0n1, and the first number need not be the disk's.
    blocks=$(cat "$disk"/nvme*n*/size 2>/dev/null | paste -sd+ -)
    printf 'DEVICE CAPACITY\n%s\n' "$(((${blocks:-0}) / 1953125))" # of 512 bytes, in GB
done
exit 0
