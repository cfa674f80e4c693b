#!/bin/sh
# The environment that a clean login shell gives the user, one variable a line. Left out is
# what differs from node to node, and what may be secret.
LC_ALL=C
export LC_ALL

# How words end that stand before a secret: MYSQL_PWD, apiKey, TOKEN2. Longer ones are harmless:
# KEYBOARD, PASSENGER, PATH.
secret='(PASS|PASSWORD|PASSWD|PASSPHRASE|PWD|SECRET|TOKEN|CREDENTIAL|CRED|KEY|PW|OTP|AUTH|AUTHORIZATION|BEARER|COOKIE|JWT|\<PAT|_PAT)S?[0-9]*'

# A login begins with what these files set.
set --
while read -r variable; do
    set -- "$@" "$variable"
done <<END
$(sed -nE "s/^[[:blank:]]*(export )?([A-Za-z_][A-Za-z0-9_]*=)[\"']?([^\"']*)[\"']?[[:blank:]]*\$/\2\3/p" \
    /etc/environment /etc/default/locale 2>/dev/null)
END

# What the user's profile prints mustn't get between the variables.
user=$(id -un)
env -i HOME="$HOME" USER="$user" LOGNAME="$user" ${1:+"$@"} \
    bash -l -c 'env -0 >&3' 3>&1 >/dev/null </dev/null |
    tr '\n\0' ' \n' |
    grep -aEv '^(HOST|HOSTNAME|SSH_[^=]*|GORV_[^=]*|PWD|OLDPWD|SHLVL|_)=' |
    grep -aEiv "^[^=]*$secret(_[^=]*)?=" |
    # The same within a value: -Dpassword=x, "token": "x", --api-key x, Authorization: x, password x.
    grep -aEiv "$secret[\"' ]*(=|:[\"' ])|--[a-z-]*$secret |\<(password|passwd|token|secret|bearer) |PRIVATE KEY" |
    # Names and passwords of proxies: http://NAME:PASSWORD@proxy, or without the beginning.
    sed -E 's,://[^ ]*@,://,g; s,^([^=]*=)[^/:@ ]+:[^/ ]*@,\1,' |
    sort |
    grep -a . # a login shell without any variable hasn't worked
