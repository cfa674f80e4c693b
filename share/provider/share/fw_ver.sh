#!/bin/sh
# The firmware of each fabric adapter, as "ADAPTER: VERSION".
for file in /sys/class/infiniband/*/fw_ver; do
    [ ! -r "$file" ] || echo "$(basename "${file%/fw_ver}"): $(cat "$file")"
done
