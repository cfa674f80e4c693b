// How reports write nodes, severities and names.
#pragma once

#include <set>
#include <string>
#include <vector>

namespace gorv::postprocessor {

struct StringInterface {
    // node1, node2 and node3 as "node[1-3]".
    static std::string get_node_string_merge(const std::vector<std::string>& names);
    static std::string GetNodeStringSet(const std::set<std::string>& names);
    // One text for the nodes of several findings. As soon as one of them has several
    // nodes, each finding's stand in parentheses.
    static std::string get_node_string(const std::vector<std::vector<std::string>>& lists);

    // "WARNING"; empty for a severity that no band has.
    static std::string get_severity_string(int severity);
    // "health" for "/opt/fwd/health.xml".
    static std::string get_short_name(const std::string& path);
    static std::string remove_endl(std::string text);
};

} // namespace gorv::postprocessor
