#!/bin/sh
# The events of persistent-memory modules.
if command -v dallow >/dev/null 2>&1; then
    dallow show -event
else
    echo "dallow: GORV_LOCATION_NOT_FOUND" >&2
fi
exit 0
