#!/bin/sh
# detect_lib_info.sh PATTERN...: the shared libraries of those names with their versions, as
# "FILE: VERSION", or "FILE: Parvex: VERSION" for those of the toolkit.
. "${0%/*}/libraries.sh"

for pattern; do
    find_libraries "$pattern" | while IFS= read -r library; do
        file=$(readlink -f "$library")
        case $file in
        *[Pp]arvex*.so.*) echo "$library: Parvex: ${file##*.so.}" ;;
        *.so.*) echo "$library: ${file##*.so.}" ;;
        esac
    done
done
