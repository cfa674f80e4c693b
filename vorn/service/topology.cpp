#include "service/topology.h"

#include "service/environment.h"

#include <omp.h>

#include <cstdio>
#include <cstdlib>
#include <new>
#include <set>
#include <sstream>
#include <string>

namespace vorn {

std::optional<Topology> topology_from_cpuinfo(std::string_view text) {
    long processors = 0, cores = 0, siblings = 0; // the last two of one package
    std::set<int> ids;
    std::istringstream lines{std::string(text)};
    for (std::string line; std::getline(lines, line);) {
        const auto colon = line.find(':');
        const bool has_value = colon != std::string::npos;
        const int value = has_value ? int(std::strtol(&line[colon + 1], nullptr, 10)) : 0;
        if (line.starts_with("processor"))
            ++processors;
        else if (line.starts_with("physical id") && has_value && value >= 0)
            ids.insert(value);
        else if (line.starts_with("cpu cores") && processors == 1)
            cores = value;
        else if (line.starts_with("siblings") && processors == 1)
            siblings = value;
    }
    const long packages = std::ssize(ids);
    if (processors == 0 || cores <= 0 || packages * siblings != processors)
        return std::nullopt;
    return Topology{int(processors), int(packages * cores), int(packages)};
}

std::optional<Topology> topology_from_sysfs(const std::filesystem::path& folder) {
    int logical = 0;
    std::set<std::string> cores, packages;
    std::istringstream online(file_text(folder / "online")); // "0-3,8"
    for (std::string range; std::getline(online, range, ',');) {
        int first, last;
        const int numbers = std::sscanf(range.c_str(), "%d-%d", &first, &last);
        if (numbers < 1)
            return std::nullopt;
        for (int cpu = first; cpu <= (numbers == 2 ? last : first); ++cpu, ++logical) {
            const auto about = folder / ("cpu" + std::to_string(cpu)) / "topology";
            // A core is told by its threads: its own number may come again on another die.
            const std::string core = file_text(about / "thread_siblings_list"),
                              package = file_text(about / "physical_package_id");
            if (core.empty() || package.empty())
                return std::nullopt;
            cores.insert(core);
            packages.insert(package);
        }
    }
    if (logical == 0)
        return std::nullopt;
    return Topology{logical, int(cores.size()), int(packages.size())};
}

Topology read_topology(const std::filesystem::path& root) {
    try {
        if (const auto found = topology_from_cpuinfo(file_text(root / "proc/cpuinfo")))
            return *found;
        if (const auto found = topology_from_sysfs(root / "sys/devices/system/cpu"))
            return *found;
    } catch (const std::bad_alloc&) {
        // As if the files weren't there: a product must not fail for this.
    }
    // Not the affinity mask: under OMP_PROC_BIND that shows one processor.
    const int processors = omp_get_num_procs();
    return {processors, processors, 1};
}

Topology& topology() {
    static Topology record = read_topology("/");
    return record;
}

} // namespace vorn
