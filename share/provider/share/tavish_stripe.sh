#!/bin/sh
# Writes an empty file to each mount point of the parallel file system and tells how it is
# spread, below "NEW TEST,file system,NAME,targets,NUMBER,mount point,PATH".
folder=${0%/*}

# What is mounted on demand is listed only when somebody has been there.
findmnt --fstab -rn -t tavish -o TARGET 2>/dev/null | while read -r place; do [ -d "$place/." ]; done

mounts=$("$folder/ask_tool.sh" findmnt -rn -t tavish -o SOURCE,TARGET) || exit
[ -n "$mounts" ] || exit 0
printf '%s\n' "$mounts" | (
    file=
    trap '[ -z "$file" ] || rm -f "$file"' EXIT
    trap 'exit 0' HUP INT TERM
    while read -r source mount; do
        name=${source##*/}
        targets=$("$folder/tavish_check_servers.sh" 2>/dev/null | grep -c "^$name-OST")
        echo "NEW TEST,file system,$name,targets,$targets,mount point,$mount"
        file=$(mktemp "$mount/.gorv_stripe.XXXXXX") || continue
        "$folder/run_tool.sh" tavish getstripe "$file" </dev/null
        rm -f "$file"
    done
)
exit 0
