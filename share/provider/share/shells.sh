#!/bin/sh
# shells.sh SHELL...: lets each shell print a word, without the user's start files. A line
# tells the shell, its exit status and what it printed: "bash status 0 output stdout:ok". The
# status is 127 only where there is no such shell. A broken one that is a link to another of them
# names that: "csh status 126 output link:tcsh".

# By these bash finds start files even for a single command. Other shells always read one: what that
# prints stands in lines of its own.
unset SSH_CLIENT SSH2_CLIENT SSH_CONNECTION BASH_ENV ENV
line_end='
'
for shell; do
    output=$(exec 2>/dev/null; "$shell" -f -c 'echo ok' </dev/null)
    status=$?
    output=stdout:${output##*"$line_end"}
    if [ $status != 0 ] && file=$(command -v "$shell"); then
        [ $status != 127 ] || status=126
        program=$(readlink -f "$file")
        program=${program##*/}
        case " $* " in *" $program "*) [ "$program" = "$shell" ] || output=link:$program ;; esac
    fi
    echo "$shell status $status output $output"
done
