// How tools print the makers and kinds of hardware and software that plug-ins look for.
#pragma once

#include <string_view>

namespace gorv::analyzer {

// Fabric adapters in the list of PCI devices.
inline constexpr std::string_view FABRIC_MAKER = "Kavro Corporation";
inline constexpr std::string_view SORREL_CLASS = "Sorrel";
// The numbers of that class say the same in any listing; older adapters have the second.
inline constexpr std::string_view SORREL_CLASS_CODES[] = {"0207", "0c06"};
inline constexpr std::string_view SORREL_MAKERS[] = {"Mellanox Technologies", "QLogic Corp."};

// Kernel drivers that are looked for on each node; the provider "modinfo" names them too.
inline constexpr std::string_view DRIVERS[] = {"vexrdma"};

// Compilers, their libraries and Python distributions.
inline constexpr std::string_view SOFTWARE_MAKER = "Kavro";

// Processors, as the classification in wessel/cpu.h knows them.
inline constexpr std::string_view PROCESSOR_MAKER = "GenuineKavro";

} // namespace gorv::analyzer
