#!/bin/sh
# What the firmware says about the board. Without the tool, or the right to use it, the kernel
# tells the same but for the serial number.
board=/sys/class/dmi/id/board

value() { grep . "${board}_$1" 2>/dev/null || echo "Not Specified"; }

report=$("${0%/*}/run_tool.sh" dmidecode -t baseboard)
case $report in
*"Base Board Information"*) ;;
*)
    [ ! -r "${board}_name" ] || report=$(
        echo "Base Board Information"
        printf '\t%s\n' "Manufacturer: $(value vendor)" "Product Name: $(value name)" \
            "Version: $(value version)" "Serial Number: Not Specified"
    )
    ;;
esac
echo "#####FORMATED_DMIDECODE_BASEBOARD_BEGIN#####"
printf '%s\n' "$report"
echo "#####FORMATED_DMIDECODE_BASEBOARD_END#####"
