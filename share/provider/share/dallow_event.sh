#!/bin/sh
# The events of persistent-memory modules.
"${0%/*}/run_tool.sh" dallow show -event
exit 0
