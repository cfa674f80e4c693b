#!/bin/sh
# What the runtime library of the Fortran compiler says about itself.
. "${0%/*}/libraries.sh"

find_libraries 'lib*core*.so*' | while IFS= read -r library; do
    grep -aoh '[[:print:]]*Fortran RTL Core Library[[:print:]]*' "$library"
done | head -n 1
