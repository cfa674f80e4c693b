#!/bin/sh
# The layers of the platform specification that the node says it satisfies: the value of
# KAVRO_CALDER_VERSION in its release file, separated by colons.
file=/etc/kavro-calder-release
if [ -r "$file" ]; then
    sed -n 's/^KAVRO_CALDER_VERSION=//p' "$file" | tr -d "\"'"
else
    echo "$file: not found" >&2
fi
