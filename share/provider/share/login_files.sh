#!/bin/sh
# login_files.sh FILE...: the variables that such files give to each login, one a line: NAME=value.
# They are no scripts. A "#" begins a comment anywhere, a "\" at the end joins lines. A quote is
# taken off the beginning, and then one off the end; blanks stay.
export LC_ALL=C
exec awk '
    FNR == 1 { line = "" }
    { sub(/#.*/, "") }
    !/[^ \t]/ { next }
    { line = line $0 }
    sub(/\\$/, "", line) { next }
    {
        sub(/^[ \t]*(export )?/, "", line)
        value = substr(line, index(line, "=") + 1)
        if (sub(/^["\047]/, "", value)) sub(/["\047]$/, "", value)
        if (line ~ /^[A-Za-z0-9_]+=/) print substr(line, 1, index(line, "=")) value
        line = ""
    }' "$@"
