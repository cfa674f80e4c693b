#!/bin/sh
# How the kernel was built: its options, as CONFIG_SMP=y.
release=$(uname -r)
for file in "/boot/config-$release" "/lib/modules/$release/config"; do
    [ ! -r "$file" ] || exec cat "$file"
done
[ ! -r /proc/config.gz ] || exec gzip -dc /proc/config.gz
echo "/boot/config-$release: No such file or directory" >&2
