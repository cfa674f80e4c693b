#!/bin/sh
# gnu_runtime.sh LIBRARY PREFIX: the versions that a runtime library of the GNU compilers
# can serve, the highest last. They stand in the library as texts such as GCC_4.8.0.
. "${0%/*}/libraries.sh"

library=$(find_libraries "$1" | head -n 1)
if [ -z "$library" ]; then
    echo "$1: not found" >&2
    exit 0
fi
versions=$(grep -aoE "$2_[0-9]+(\.[0-9]+)*" "$library" | sed "s/$2_//" | sort -uV | paste -sd '|' -)
echo "runtime_compatibilties : $versions"
