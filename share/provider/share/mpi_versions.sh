#!/bin/sh
# The version of the MPI library as "Version 2021.3". Some print the bare number, or the
# word with a colon.
PATH=$PATH:/usr/sbin:/sbin
LC_ALL=C
export PATH LC_ALL

if ! command -v mpirun >/dev/null 2>&1; then
    "${0%/*}/not_found.sh" mpirun
    exit 0
fi
text=$(mpirun --version 2>&1 </dev/null)
case $? in 126 | 127) # it lacks a library, and names that with its version
    printf '%s\n' "$text" >&2
    exit 1
    ;;
esac
case $text in
*"Version "[0-9]*) printf '%s\n' "$text" ;;
*) printf '%s\n' "$text" | sed -n '/[0-9]\.[0-9]/{s/^[^0-9]*\([0-9][0-9.]*\).*/Version \1/p;q;}' ;;
esac
exit 0
