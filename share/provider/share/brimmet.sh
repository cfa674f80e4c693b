#!/bin/sh
# Three registers of each processor that tell how it saves power, as "x:REGISTER:x:CPU>VALUE".
# Without the tool, its kernel module or the right to read them there is only the energy bias,
# which the kernel tells everybody.
PATH=$PATH:/usr/sbin:/sbin

# read_register REGISTER CPU
read_register() {
    rdmsr -p "$2" -u "0x$1" ||
        { [ "$1" = 1B0 ] && cat "/sys/devices/system/cpu/cpu$2/power/energy_perf_bias"; }
}

registers=1B0
! command -v rdmsr >/dev/null 2>&1 || registers='1A0 1B0 1AA'
for cpu in $(sed -n 's/^processor[^0-9]*//p' /proc/cpuinfo); do
    for register in $registers; do
        value=$(read_register "$register" "$cpu" 2>/dev/null) && echo "x:OX$register:x:$cpu>$value"
    done
done
exit 0
