#!/bin/sh
# run_tool.sh TOOL [ARGUMENT...]: runs a tool that may be missing, or be only on the path
# of administrators, or belong to this installation. A missing one is named on the error
# output and is no failure. The output is in English and without colours, whatever the user prefers.
PATH=$PATH:/usr/sbin:/sbin:${0%/*}/../../bin/kavro64
LC_ALL=C
export PATH LC_ALL
unset POSIXLY_CORRECT SYSTEMD_COLORS SYSTEMD_OFFLINE

if ! command -v "$1" >/dev/null 2>&1; then
    "${0%/*}/not_found.sh" "$1"
    exit 0
fi
exec "$@"
