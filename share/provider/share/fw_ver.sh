#!/bin/sh
# The firmware of each fabric adapter, as "ADAPTER: VERSION".
. "${0%/*}/virtual_functions.sh"

! is_virtual_machine || exit 0
for file in /sys/class/infiniband/*/fw_ver; do
    is_virtual_function "${file%/*}/device" || [ ! -r "$file" ] || echo "$(basename "${file%/fw_ver}"): $(cat "$file")"
done
