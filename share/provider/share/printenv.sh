#!/bin/sh
# The environment that a clean login shell gives the user, one variable a line. Left out is
# what differs from node to node, and what may be secret.
LC_ALL=C
export LC_ALL

# What the user's profile prints mustn't get between the variables.
user=$(id -un)
env -i HOME="$HOME" USER="$user" LOGNAME="$user" \
    bash -l -c 'env -0 >&3' 3>&1 >/dev/null </dev/null |
    tr '\n\0' ' \n' |
    grep -aEv '^(HOST|HOSTNAME|SSH_[^=]*|GORV_[^=]*|PWD|OLDPWD|SHLVL|_)=' |
    grep -aEiv '^[^=]*(PASS|SECRET|TOKEN|CREDENTIAL|_KEY)[^=]*=' |
    sed 's,://[^/ ]*@,://,g' | # names and passwords of proxies
    sort
