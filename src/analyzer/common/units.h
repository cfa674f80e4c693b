// The units of a service manager, and what is wrong with them. The section "Units" of doc/checks.md
// says the same in plain words.
#pragma once

#include "common/text.h"

#include <cstddef>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace gorv::analyzer {

// A unit as provider "systemctl_status" prints it. All but the description are parts of its output.
struct Unit {
    std::string_view name, load, active, sub;
    std::string description;
    bool has_job = false; // it is about to start or to stop

    // What "systemctl show" says. Results of older versions lack it.
    std::vector<Assignment> properties = {};
    double boot = 0, now = 0; // on the clock of its times, in seconds

    // Empty without one.
    std::string_view property(std::string_view name) const;
};

// Nothing where the output has no list.
std::optional<std::vector<Unit>> read_units(std::string_view output);

// ok, failed, restarting (it ends again and again), hanging (while it starts or stops) or
// unreadable (its file has a bad setting).
const char* health(const Unit& unit);

// The services and mounts of nodes that should be alike.
class AlikeNodes {
public:
    void add(const std::vector<Unit>& units);

    // What at least half of the nodes have for boot and run, but not the one with these units.
    std::vector<std::string> missing(const std::vector<Unit>& units) const;

private:
    std::map<std::string, std::size_t> counts_; // of nodes that have a unit for boot and run it
    std::size_t nodes_ = 0;
};

} // namespace gorv::analyzer
