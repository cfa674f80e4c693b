#!/bin/sh
# What the threading library says about its version when a program starts with it, on the
# error output as there. The text is read from the library, no program is run.
. "${0%/*}/libraries.sh"

library=$(find_libraries 'librask.so*' | head -n 1)
if [ -z "$library" ]; then
    echo "librask.so: not found" >&2
    exit 0
fi
grep -aoh 'RASK: VERSION[[:print:][:blank:]]*' "$library" >&2
exit 0
