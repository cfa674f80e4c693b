#!/bin/sh
# Which address this node sees for each node of the run, as "NODE: ADDRESS". The node itself, with
# which the file begins, is never left out: one that finds no other is compared too.
print_address='addresses=$(getent ahostsv4 -- "$1") && echo "$1: ${addresses%% *}"'

# A thousand nodes may ask one name server, so each asks for one name after the other. Where that is
# slow, as without an answer, the rest is looked up side by side, in the time that is left.
sed 's/#.*//; s/^[[:blank:]]*//; s/[[:blank:]].*//; /^$/d' "$GORV_DP_NODEFILE" | {
    read -r self && echo "$self: 127.0.0.1"
    read -r start _ </proc/uptime
    while read -r node; do
        read -r now _ </proc/uptime
        [ $((${now%.*} - ${start%.*})) -lt 8 ] &&
            addresses=$(timeout 2 getent ahostsv4 -- "$node")
        case $? in
        0) echo "$node: ${addresses%% *}" ;;
        1 | 124) # getent has 2 for a name that it doesn't find
            { echo "$node" && cat; } |
                timeout 40 xargs -d '\n' -n 1 -P 500 sh -c "$print_address" sh ;;
        esac
    done
}
exit 0
