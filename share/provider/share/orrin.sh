#!/bin/sh
# The hardware as XML. Without the lister it is what the kernel tells of memory, processors
# and disks, in the lister's form; the element "source" says so, as the two can't be compared.
if "${0%/*}/run_tool.sh" lshw -xml -sanitize -quiet 2>/dev/null | grep -a .; then
    exit 0
fi

escaped() { sed 's/&/\&amp;/g; s/</\&lt;/g; s/>/\&gt;/g; s/[[:cntrl:]]//g; s/ *$//' "$@"; }

memory=/sys/devices/system/memory
blocks=$(cat $memory/memory*/online 2>/dev/null | grep -c 1)
cat <<END
<?xml version="1.0"?>
<node id="computer" class="system">
 <node id="source" class="generic">
  <product>kernel</product>
 </node>
 <node id="memory" class="memory">
  <size units="bytes">$((0x$(cat $memory/block_size_bytes 2>/dev/null || echo 0) * blocks))</size>
 </node>
 <node id="cpu" class="processor">
  <product>$(sed -n 's/^model name[^:]*: //p' /proc/cpuinfo | head -n 1 | escaped)</product>
  <configuration>
   <setting id="sockets" value="$(sed -n 's/^physical id[^:]*: //p' /proc/cpuinfo | sort -u | wc -l)"/>
   <setting id="threads" value="$(grep -c '^processor' /proc/cpuinfo)"/>
  </configuration>
 </node>
END
# Disks are numbered by size and model, as the kernel's names change from boot to boot.
for disk in /sys/block/sd*; do
    [ "$(cat "$disk/removable" 2>/dev/null)" = 0 ] || continue
    echo "$(($(cat "$disk/size") * 512)) $(escaped "$disk/device/model")"
done | LC_ALL=C sort -n | nl -v0 | while read -r number size model; do
    cat <<END
 <node id="disk:$number" class="disk">
  <product>$model</product>
  <size units="bytes">$size</size>
 </node>
END
done
echo '</node>'
