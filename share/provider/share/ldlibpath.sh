#!/bin/sh
# The shared libraries in the folders of LD_LIBRARY_PATH, listed as marrock.sh does.
. "${0%/*}/libraries.sh"

# Lines "NAME => FILE", made of "FOLDER: (from ...)" and "	NAME -> FILE".
libraries=$(library_folders | xargs -r -d '\n' /sbin/ldconfig -nNXv 2>/dev/null | sed -n '
    /^	/!{ s/:\( (from .*)\)\{0,1\}$//; h; d; }
    s/ (changed)$//; G; s,^	\(.*\) -> \(.*\)\n\(.*\),\1 => \3/\2,p')
[ -n "$libraries" ] || exit 0

# The kind of machine stands at the beginning of a library.
machines=$(printf '%s\n' "$libraries" | sed 's/.* => //' | xargs -d '\n' head -q -c 20 |
    od -An -v -tx1 -w20 | sed 's/.* 3e 00$/(x86-64) =>/; t
                               s/.*/(other) =>/')
printf '%s\n' "$libraries" | sed 's/ => .*//' | paste -d ' ' - /dev/fd/3 /dev/fd/4 3<<END 4<<END2
$machines
END
$(printf '%s\n' "$libraries" | sed 's/.* => //')
END2
