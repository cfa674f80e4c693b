#!/bin/sh
# run_benchmark.sh PROVIDER [ARGUMENT...]: runs a benchmark of one node, which is called as its
# provider is, unless the site names another.
. "${0%/*}/benchmark.sh"

exec "${0%/*}/run_tool.sh" "$(option "$1" program || echo "$1")" $(arguments "$@")
