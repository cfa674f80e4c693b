#!/bin/sh
# The environment that a clean login shell gives the user, one variable a line. Left out is
# what differs from node to node, and what may be secret. What differs from login to login is "new at
# each login". Last stands "unreadable FILE" where a login may know more than the user can read.
LC_ALL=C
export LC_ALL

# How words end that stand before a secret: MYSQL_PWD, apiKey, TOKEN2. Longer ones are harmless:
# KEYBOARD, PASSENGER, PATH.
secret='(PASS|PASSWORD|PASSWD|PASSPHRASE|PWD|SECRET|TOKEN|CREDENTIAL|CRED|KEY|PW|OTP|AUTH|AUTHORIZATION|BEARER|COOKIE|JWT|\<PAT|_PAT)S?[0-9]*'

# A login begins with what these files set.
unreadable=
set --
for file in /etc/environment /etc/default/locale; do
    if [ -r $file ]; then
        set -- "$@" $file
    elif [ -e $file ]; then
        unreadable="unreadable $file"
    fi
done
variables=$([ $# = 0 ] || "${0%/*}/login_files.sh" "$@")
set --
while IFS= read -r variable; do
    set -- "$@" "$variable"
done <<END
$variables
END
[ -n "$variables" ] || set --

# What the user's profile prints mustn't get between the variables. What it starts, such as ssh-agent,
# keeps the pipe open.
user=$(id -un)
login() {
    env -i HOME="$HOME" USER="$user" LOGNAME="$user" "$@" \
        bash -l -c 'env -0 >&3; printf "end\0" >&3' 3>&1 >/dev/null </dev/null |
        sed -z '/^end$/Q' | tr '\n\0' ' \n'
}

# Two logins show what is new each time, also when that is the time. They run side by side, as some
# take long. Of a list of folders the others stay.
login "$@" | { sleep 1; login "$@"; echo; cat; } |
    awk -F = '
        function value(variable) { return substr(variable, index(variable, "=") + 1) }
        function common(list, others,  folders, count, i, kept) {
            count = split(list, folders, ":")
            for (i = 1; i <= count; i++)
                if (index(":" others ":", ":" folders[i] ":")) kept = kept ":" folders[i]
            return substr(kept, 2)
        }
        $0 == "" { is_other = 1; next }
        !is_other { first[$1] = $0; next }
        !($1 in first) { next }
        $0 != first[$1] {
            folders = $1 ~ /PATH$/ ? common(value($0), value(first[$1])) : ""
            $0 = $1 "=" (folders == "" ? "new at each login" : folders)
        }
        { print }' |
    grep -aEv '^(HOST|HOSTNAME|SSH_[^=]*|GORV_[^=]*|PWD|OLDPWD|SHLVL|_)=' |
    grep -aEiv "^[^=]*$secret(_[^=]*)?=" |
    # The same within a value: -Dpassword=x, "token": "x", --api-key x, Authorization: x, password x.
    grep -aEiv "$secret[\"' ]*(=|:[\"' ])|--[a-z-]*$secret |\<(password|passwd|token|secret|bearer) |PRIVATE KEY" |
    # Names and passwords of proxies: http://NAME:PASSWORD@proxy, or without the beginning.
    sed -E 's,://[^ ]*@,://,g; s,^([^=]*=)[^/:@ ]+:[^/ ]*@,\1,' |
    sort |
    grep -a . ||
    { echo 'A login shell has ended before its command: see what bash -l -c env prints.' >&2; exit 1; }
[ -z "$unreadable" ] || echo "$unreadable"
