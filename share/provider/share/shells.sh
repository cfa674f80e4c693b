#!/bin/sh
# shells.sh SHELL...: lets each shell print a word, without the user's start files. A line
# tells the shell, its exit status and what it printed: "bash status 0 output stdout:ok". The
# status is 127 only where there is no such shell.
for shell; do
    output=$(exec 2>/dev/null; "$shell" -f -c 'echo ok' </dev/null)
    status=$?
    [ $status != 127 ] || ! command -v "$shell" >/dev/null || status=126
    echo "$shell status $status output stdout:$output"
done
