// Fabric adapters in the list of PCI devices that provider "lspci" stores. It has a block
// for each device, ended by an empty line, with a tab behind each colon:
//
//     Slot:    3b:00.0
//     Class:   Network controller [0280]
//     Vendor:  Mellanox Technologies [15b3]
//     Device:  Adapter 100 [Series A] [101b]
//     Driver:  adapter_core
#pragma once

#include "common/plugin.h"

#include <string>
#include <string_view>
#include <vector>

namespace gorv::analyzer {

// What tells the adapters of one fabric from other devices.
struct AdapterKind {
    Pattern device_class;                 // of the line "Class:"
    std::vector<std::string_view> makers; // one of them is part of the vendor's name
    // Further lines whose first word is told, in the slot of that name in lower case.
    std::vector<std::string> labels;
};

class AdapterPlugin : public Plugin {
protected:
    using Plugin::Plugin;

    // A fact for each adapter of that kind; what the list doesn't tell is "unknown". False
    // when there is none: then nobody needs the reports on ports and tools.
    bool lspci_parse(const std::string& class_name, const AdapterKind& kind);
};

} // namespace gorv::analyzer
