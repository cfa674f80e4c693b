#include "blind_rows.h"

#include <set>
#include <tuple>
#include <vector>

namespace gorv::analysis {

namespace {

using datastore::Row;

// What it means when a tool ends with 1 and prints nothing.
enum Silence { GAVE_UP, FOUND_NOTHING };

const struct Tool {
    std::string name;
    std::vector<std::string> providers;
    Silence silence = GAVE_UP;
} tools[] = {
    {"systemctl", {"systemctl_status"}},
    {"sysctl", {"sysctl"}},
    {"lsmod", {"lsmod"}},
    {"modinfo", {"modinfo"}, FOUND_NOTHING},
    {"ldconfig",
     {"marrock", "ldlibpath", "detect_gcc_info", "detect_gxx_info", "detect_fort_info",
      "detect_lib_info", "detect_lumo_info", "rask_version"}},
    {"lspci", {"lspci"}},
    {"tavish", {"tavish_check_servers"}}, // tavish_stripe finds the mounts without it
    {"tarnsmaquery", {"tarnsmaquery"}},
    {"tarnhfirev", {"tarnhfirev"}},
};

bool is_missing(const Tool& tool, const Row& row) {
    return row.stderr.find(tool.name + ": command not found") != std::string::npos ||
           row.stderr.find(tool.name + ": not found") != std::string::npos;
}

auto kind_of(const Row& row, const Group& group) {
    const auto found = group.cluster.find(row.hostname);
    const Node& node = get_node(found);
    return std::tuple(node.subcluster, node.architecture, node.roles);
}

} // namespace

std::map<const Row*, std::string> find_blind_rows(const Group& group) {
    std::map<const Row*, std::string> found;
    for (const Tool& tool : tools) {
        std::map<const Row*, std::string> blind;
        std::set<decltype(kind_of(Row(), group))> seeing;
        for (const std::string& provider : tool.providers)
            for (const Row& row : group.rows_of(provider)) {
                const bool is_silent = row.exit_status == 1 && row.stdout.empty();
                if (is_missing(tool, row))
                    blind[&row] = "the tool " + tool.name + " is missing";
                else if (is_silent && tool.silence == GAVE_UP)
                    blind[&row] = "exit status: 1";
                else if (is_silent || !row.stdout.empty())
                    seeing.insert(kind_of(row, group));
            }
        for (const auto& [row, reason] : blind)
            if (seeing.contains(kind_of(*row, group)))
                found.emplace(row, reason);
    }
    return found;
}

} // namespace gorv::analysis
