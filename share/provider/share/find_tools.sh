#!/bin/sh
# find_tools.sh TOOL...: where the node has the tools, also those of administrators:
# "awk: /usr/bin/awk", or "awk: GORV_LOCATION_NOT_FOUND".
PATH=$PATH:/usr/sbin:/sbin

for tool; do
    file=$(command -v "$tool")
    case $file in
    /*) echo "$tool: $file" ;;
    *) "${0%/*}/not_found.sh" "$tool" 2>&1 ;;
    esac
done
