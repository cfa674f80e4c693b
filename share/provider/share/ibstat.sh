#!/bin/sh
# The host channel adapters with their ports.
set -- /sys/class/infiniband/*
[ -e "$1" ] || exit 0
exec "${0%/*}/run_tool.sh" ibstat
