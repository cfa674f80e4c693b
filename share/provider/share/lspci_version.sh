#!/bin/sh
# The newest generation of PCI Express that a device of the node can use. Older kernels write
# "8 GT/s" for "8.0 GT/s PCIe".
cat /sys/bus/pci/devices/*/max_link_speed 2>/dev/null | sed -n '
    s/\.0 / /
    s/^2\.5 .*/1/p; s/^5 .*/2/p; s/^8 .*/3/p; s/^16 .*/4/p; s/^32 .*/5/p; s/^64 .*/6/p' |
    sort -n | tail -n 1
