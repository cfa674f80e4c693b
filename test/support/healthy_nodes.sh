# Gives the nodes of a test cluster what real ones have, so that every check finds something to
# judge. Builds on cases.sh.

# put FILE TEXT [FILE TEXT]...
put() {
    while (($#)); do
        mkdir -p "$(dirname "$1")"
        echo "$2" >"$1"
        shift 2
    done
}

# prints TOOL: the tool prints the input, whatever it is asked.
prints() { tool "$1" <<<"cat <<'TEXT'"$'\n'"$(cat)"$'\n'TEXT; }

# Each node finds its own devices in the folder NODE/sys, and is a real machine: virtual ones have no
# firmware of their own.
devices() {
    local node port
    sed 's/ hypervisor\>//' /proc/cpuinfo >cpuinfo
    for node in $(</run/cluster/nodes); do
        mkdir -p "$node"/sys/{block,bus,class}
        (
            cd "$node/sys"
            put bus/pci/devices/1/max_link_speed "16.0 GT/s PCIe"
            put block/sda/removable 0 block/sda/size 1000 block/sda/device/model Disk
            cp -r block/sd{a,b}
            cd class
            put dmi/id/bios_version 2.4 dmi/id/board_name Board
            put net/eth0/type 1 net/eth0/operstate up net/eth0/speed 25000 net/eth0/device/class 2
            put nvme/nvme0/transport pcie nvme/nvme0/address 5e nvme/nvme0/model "Disk 960" \
                nvme/nvme0/state live nvme/nvme0/firmware_rev 12.1
            port=infiniband/fabric0/ports/1
            put infiniband/fabric0/fw_ver 20.1 $port/state "4: ACTIVE" $port/rate 100 $port/link_layer Sorrel
        )
        ssh "$node" "for folder in block bus class; do mount --bind $PWD/$node/sys/\$folder /sys/\$folder; done
                     mount --bind $PWD/cpuinfo /proc/cpuinfo"
    done
}

# An adapter of either kind.
fabric() {
    tool lspci <<'END'
printf 'Slot:\t%s\nClass:\t%s\nVendor:\t%s [1234]\nDevice:\t%s [24f0]\nDriver:\tvexrdma\n\n' \
    18:00.0 'Fabric controller [0208]' 'Kavro Corporation' 'Series 100' \
    3b:00.0 'Sorrel [0207]' 'Mellanox Technologies' 'A 100'
END
    prints lsmod <<<$'Module Size Used by\nvexrdma 4096 0\ntavish 4096 2'
    prints modinfo <<<$'filename: /lib/modules/vexrdma.ko\nversion: 1.7.72'
    prints ofed_info <<<"OFED-5.8:"
    prints tarnsmaquery <<<$'PortGUID.. : 0x21\nPortStates.s.PortState.. : 4\nLinkSpeed.Active.. : 2'
    prints tarnhfirev <<<$'HFI 0000:18:00.0\nHFI: host0\nBoard: Series 100\nGUID: 0000:0000:0000:0021'
    prints vessick <<<"Class version....2"
    tool bash <<<'[[ $* == "-c ulimit -a" ]] || exec /bin/bash "$@"
                  echo "max locked memory (kbytes, -l) unlimited"'
}

parallel_file_system() {
    mkdir scratch
    prints findmnt <<<"10.0.0.1@tcp:/scratch $PWD/scratch"
    tool tavish <<'END'
[[ $1 == check ]] || exec echo "lmm_stripe_count: 1"
printf 'scratch-%s-ff00 active.\n' MDT0000-mdc OST0000-osc OST0001-osc
END
}

services() {
    mkdir -p /run/systemd/system
    prints systemctl <<'END'
UNIT LOAD ACTIVE SUB DESCRIPTION
cron.service loaded active running Regular background program processing daemon
slurmd.service loaded active running Node daemon
home.mount loaded active mounted /home
dev-sda2.swap loaded active active /dev/sda2
END
}

software() {
    prints glxinfo <<<"OpenGL version string: 4.5 Mesa 22.3.6"
    prints pvserver <<<"paraview version 5.11.0"
    prints python3 <<<$'Python 3.7.7 :: Kavro Corporation\nVTK version: 9.1.0'
    prints conda <<<'"version": "3.7.7"'
    prints lumo <<<"The compiler 2021.3.0"
    prints bc </dev/null
    prints rdmsr <<<6
    prints dallow <<<$'Time | EventID | Severity | Action | Code | Message\n====\n2021 | 8 | Info | 0 | 3 | DIMM 0x2 is new'
    put lib/librask.so.12.3 "RASK: VERSION 2021.3" lib/libzcore.so.5 "Kavro Fortran RTL Core Library V2021.3.0-12 x"
    cp "$(realpath /usr/lib/*/libz.so.1)" lib/libz.so.1.9
    export LD_LIBRARY_PATH=$PWD/lib

    mkdir -p etc/{upper,work}
    put etc/upper/kavro-calder-release KAVRO_CALDER_VERSION=core:hpc
    cp /etc/{hosts,passwd,shadow} etc/upper
    for node in $(</run/cluster/nodes); do
        ssh "$node" "mount -t overlay -o lowerdir=$PWD/etc/upper:/etc etc /etc"
    done
}

healthy_nodes() {
    devices
    fabric
    parallel_file_system
    services
    software
}

# Programs that print the tables of the MPI suites. The file "speeds" tells, for a pattern of two
# nodes, how many percent of the usual they reach; with 0 they run out of time.
benchmark_suites() {
    : >speeds
    tool mpirun <<<'export PAIR=$(sort "$2" | paste -sd" "); PATH=/usr/bin "${@:5}"'
    tool benchmark <<'END'
speed=100
while read -r pattern percent; do
    [[ $PAIR != $pattern ]] || speed=$percent
done </run/work/speeds
((speed)) || exit 124
time=$((200 / speed)).00 rate=$((speed * 10)).00
case ${0##*/}:$1 in
sapro:pingpong) titles="t[usec] Mbytes/sec" figures="$time $rate" ;;
sapro:uniband) titles="Mbytes/sec Msg/sec" figures="$rate 1000" ;;
sapro:*) titles="t_min[usec] t_max[usec]" figures="$time $time" ;;
*:-f) figures="1 2 3 4 5 6 7" ;;
osu_latency:) figures=$time ;;
*) figures=$rate ;;
esac
if [[ $0 == */sapro ]]; then
    printf '# Benchmarking %s\n# #processes = 2\n#---\n #bytes #repetitions %s\n' "$1" "$titles"
    figures="1000 $figures"
else
    printf '# OSU MPI Test v5.6.2\n# Size\n'
fi
printf "%8d $figures\n" 0 1 1024
END
    local file
    ln -s benchmark bin/sapro
    for file in "$installation"/etc/providers/quillon_*.xml; do
        file=${file##*/quillon_}
        ln -s benchmark "bin/osu_${file%.xml}"
    done
}
