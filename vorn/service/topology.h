// The processors of the whole node, whichever of them this process is bound to.
#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

namespace vorn {

struct Topology {
    int logical = 1, cores = 1, packages = 1;

    bool operator==(const Topology&) const = default;
};

// From the text of /proc/cpuinfo, if its counts agree with each other.
std::optional<Topology> topology_from_cpuinfo(std::string_view text);
// From a folder like /sys/devices/system/cpu, if it describes every processor that is online.
std::optional<Topology> topology_from_sysfs(const std::filesystem::path& folder);
// The first of these that the system below `root` has; else, or without the memory to read
// them, OpenMP's processors, as cores.
Topology read_topology(const std::filesystem::path& root);

// Read at the first call. A test may change it while no other thread runs.
Topology& topology();

} // namespace vorn
