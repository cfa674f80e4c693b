#!/bin/sh
# The shared libraries in the system's cache. Instead of a link the file behind it is named,
# whose name holds the full version.
. "${0%/*}/libraries.sh"

libraries=$(printf '%s\n' "$library_cache" | sed -n '/ => /p')
[ -n "$libraries" ] || exit 1
files=$(printf '%s\n' "$libraries" | sed 's/.* => //' | xargs -d '\n' readlink -m --)
printf '%s\n' "$libraries" | sed 's/ => .*/ =>/' | paste -d ' ' - /dev/fd/3 3<<END
$files
END
