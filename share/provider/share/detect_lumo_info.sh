#!/bin/sh
# The data-parallel compiler and its shared libraries, as "FILE: VERSION".
LC_ALL=C
export LC_ALL

if compiler=$(command -v lumo); then
    version=$("$compiler" --version 2>&1 </dev/null |
        sed -n 's/^[^0-9]*\([0-9][0-9]*\.[0-9][0-9.]*\).*/\1/p' | head -n 1)
    echo "$compiler: ${version:-none}"
fi
libraries=$("${0%/*}/detect_lib_info.sh" 'liblumo*.so*') || exit
printf '%s\n' "$libraries" | sed '/^$/d; s/: Parvex: /: /'
