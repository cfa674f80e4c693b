#!/bin/sh
# Three registers of each processor that tell how it saves power, as "x:REGISTER:x:CPU>VALUE".
# Without the tool, its kernel module or the right to read them there are none.
PATH=$PATH:/usr/sbin:/sbin
command -v rdmsr >/dev/null 2>&1 || exit 0
for cpu in $(sed -n 's/^processor[^0-9]*//p' /proc/cpuinfo); do
    for register in 1A0 1B0 1AA; do
        value=$(rdmsr -p "$cpu" -u "0x$register" 2>/dev/null) && echo "x:OX$register:x:$cpu>$value"
    done
done
exit 0
