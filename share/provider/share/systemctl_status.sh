#!/bin/sh
# The units of the service manager. The tool ends with 1 where none runs, which is no failure, but
# also where one doesn't answer: that ends with 2 here.
"${0%/*}/run_tool.sh" systemctl list-units --all --plain --full --no-pager
status=$?
[ $status != 1 ] || [ ! -d /run/systemd/system ] || status=2
exit $status
