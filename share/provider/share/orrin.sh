#!/bin/sh
# The hardware as XML. Without the lister it is what the kernel tells of memory, processors,
# disks and PCI devices, in the lister's form; the element "source" says so, as the two can't be
# compared.

. "${0%/*}/virtual_functions.sh"

escaped() {
    sed 's/&/\&amp;/g; s/</\&lt;/g; s/>/\&gt;/g; s/[[:cntrl:]]//g; s/ *$//' "$@" 2>/dev/null
}

# The different values that the processors have under a name.
of_processors() { sed -n "s/^$1[[:blank:]]*: //p" /proc/cpuinfo | sort -u; }

# The lister counts processors that are offline too, tells the firmware only to root, and has a
# sum of neither memory nor processors where there are several.
print_additions() {
    memory=/sys/devices/system/memory
    blocks=$(cat $memory/memory*/online 2>/dev/null | grep -c 1)
    cat <<END
 <node id="bios" class="total">
  <version>$(escaped /sys/class/dmi/id/bios_version)</version>
 </node>
 <node id="memory" class="total">
  <total units="bytes">$((0x$(cat $memory/block_size_bytes 2>/dev/null || echo 0) * blocks))</total>
 </node>
 <node id="cpu" class="total">
  <sockets>$(of_processors 'physical id' | wc -l)</sockets>
  <threads>$(grep -c '^processor' /proc/cpuinfo)</threads>
  <microcode>$(of_processors microcode | paste -sd ' ' -)</microcode>
 </node>
END
}

print_processor() {
    cat <<END
 <node id="cpu" class="processor">
  <product>$(of_processors 'model name' | head -n 1 | escaped)</product>
 </node>
END
}

# Disks are numbered by size and model, as the kernel's names change from boot to boot. Those at
# USB come and go.
print_disks() {
    for disk in /sys/block/sd*; do
        [ "$(cat "$disk/removable" 2>/dev/null)" = 0 ] || continue
        case $(readlink -f "$disk") in */usb[0-9]*) continue ;; esac
        case $report in *"<logicalname>/dev/${disk##*/}<"*) continue ;; esac
        echo "$(($(cat "$disk/size") * 512)) $(escaped "$disk/device/model")"
    done | LC_ALL=C sort -n | nl -v0 | while read -r number size model; do
        cat <<END
 <node id="disk:$number" class="disk">
  <product>$model</product>
  <size units="bytes">$size</size>
 </node>
END
    done
}

# Devices are counted by "VENDOR:DEVICE", as "lspci -d" takes it: when one is gone, the others
# may get new addresses.
print_pci_devices() {
    for device in /sys/bus/pci/devices/*; do
        [ -r "$device/vendor" ] && ! is_virtual_function "$device" || continue
        read -r vendor <"$device/vendor"
        read -r product <"$device/device"
        echo "${vendor#0x}:${product#0x}"
    done | sort | uniq -c | while read -r count kind; do
        cat <<END
 <node id="pci:$kind" class="generic">
  <count>$count</count>
 </node>
END
    done
}

report=$("${0%/*}/run_tool.sh" lshw -xml -sanitize -quiet 2>/dev/null)
case $report in
*"<node "*)
    # The additions go into the first node, which is the whole machine. Only root's lister may open
    # disks that speak SCSI. What is plugged in at USB is left out, and so are virtual functions.
    printf '%s\n' "$report" |
        ADDITIONS=$(print_additions; print_disks) VIRTUAL=$(virtual_functions) LC_ALL=C awk '
        left_out {
            left_out += /<node / - /<\/node>/
            next
        }
        /^ *<node id="usb[^>]*>$/ || /^ *<node [^>]*>$/ && match($0, /"PCI:[^"]*/) &&
        index(ENVIRON["VIRTUAL"], substr($0, RSTART + 5, RLENGTH - 5) " ") {
            left_out = 1
            next
        }
        !added && match($0, /<node [^>]*>/) {
            print substr($0, 1, RSTART + RLENGTH - 1) "\n" ENVIRON["ADDITIONS"]
            $0 = substr($0, RSTART + RLENGTH)
            added = 1
        }
        /./'
    ;;
*)
    cat <<END
<?xml version="1.0"?>
<node id="computer" class="system">
 <node id="source" class="generic">
  <product>kernel</product>
 </node>
END
    print_additions
    print_processor
    print_disks
    print_pci_devices
    echo '</node>'
    ;;
esac
