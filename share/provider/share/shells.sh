#!/bin/sh
# shells.sh SHELL...: lets each shell print a word, without the user's start files. A line
# tells the shell, its exit status and what it printed: "bash status 0 output stdout:ok".
for shell; do
    output=$(exec 2>/dev/null; "$shell" -f -c 'echo ok' </dev/null)
    echo "$shell status $? output stdout:$output"
done
