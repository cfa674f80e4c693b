#!/bin/sh
# Which address this node sees for each node of the run, as "NODE: ADDRESS". Of several it is the
# lowest: their order changes. One that finds no name at all says something of itself, the first node
# of the file, so that it is compared too.
unset POSIXLY_CORRECT # getent would take "--" for a name
nodes=$(sed 's/#.*//; s/^[[:blank:]]*//; s/[[:blank:]].*//; /^$/d' "$GORV_DP_NODEFILE")

# A thousand nodes may ask one name server, so each asks for one name after the other. Where that is
# slow, as without an answer, the rest is looked up side by side, in the time that is left.
printf '%s\n' "$nodes" | {
    read -r start _ </proc/uptime
    while read -r node; do
        read -r now _ </proc/uptime
        [ $((${now%.*} - ${start%.*})) -lt 8 ] &&
            addresses=$(timeout 2 getent ahostsv4 -- "$node")
        case $? in
        0) echo "$node:" $addresses ;;
        1 | 124) # getent has 2 for a name that it doesn't find
            { echo "$node" && cat; } | timeout 40 xargs -d '\n' -n 1 -P 500 sh -c '
                addresses=$(getent ahostsv4 -- "$1") && echo "$1:" $addresses' sh ;;
        esac
    done
} | awk '
    {
        address = ""
        for (i = 2; i <= NF; ++i)
            if ($i ~ /^[0-9]+\.[0-9]+\.[0-9]+\.[0-9]+$/ && (address == "" || $i "" < address)) address = $i
        print $1, address
    }' | grep . || echo "${nodes%%
*}: 127.0.0.1"
