# For scripts that list devices: . "${0%/*}/virtual_functions.sh"
# Containers and virtual machines borrow the virtual functions of an adapter, which come and go
# with them. So healthy nodes differ in these.

is_virtual_function() { [ -e "$1/physfn" ]; }

# Their PCI addresses, with a blank behind each.
virtual_functions() {
    for function in /sys/bus/pci/devices/*/physfn; do
        function=${function%/physfn}
        ! is_virtual_function "$function" || printf '%s ' "${function##*/}"
    done
}

# The firmware of a virtual machine and its devices is its host's.
is_virtual_machine() { grep -qw hypervisor /proc/cpuinfo; }

# Some hypervisors make an address up for each machine, on a bus with an identity of its own.
has_made_up_address() {
    case $(readlink -f "$1") in */*-*-*-*-*/pci*) ;; *) false ;; esac
}
