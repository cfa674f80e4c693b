#!/bin/sh
# The newest generation of PCI Express that a device of the node can use.
cat /sys/bus/pci/devices/*/max_link_speed 2>/dev/null | sed -n '
    s/^2\.5 .*/1/p; s/^5\.0 .*/2/p; s/^8\.0 .*/3/p; s/^16\.0 .*/4/p; s/^32\.0 .*/5/p; s/^64\.0 .*/6/p' |
    sort -n | tail -n 1
