#!/bin/sh
# Which address this node sees for each node of the run, as "NODE: ADDRESS".
sed 's/#.*//' "$GORV_DP_NODEFILE" | while read -r node _; do
    addresses=$(getent ahostsv4 -- "$node") && echo "$node: ${addresses%% *}"
done
exit 0
