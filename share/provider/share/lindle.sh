#!/bin/sh
# Which address this node sees for each node of the run, as "NODE: ADDRESS".
sed 's/#.*//' "$GORV_DP_NODEFILE" | while read -r node _; do
    [ -z "$node" ] || getent ahostsv4 "$node" | sed -n "1s/^\([0-9.]*\).*/$node: \1/p"
done
