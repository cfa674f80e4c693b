#!/bin/sh
# What the firmware says about the board. Only administrators may read it.
echo "#####FORMATED_DMIDECODE_BASEBOARD_BEGIN#####"
"${0%/*}/run_tool.sh" dmidecode -t baseboard
echo "#####FORMATED_DMIDECODE_BASEBOARD_END#####"
exit 0
