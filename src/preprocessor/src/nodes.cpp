#include "nodes.h"

#include "model/version.h"
#include "pimmet/nodelist.h"
#include "trindle/log.h"

#include <algorithm>

namespace gorv::preproc {

namespace {

using log::ErrorLog;

// A node that has none of the known roles computes.
bool parse_nodefile(const std::string& path, Config& config) {
    node::Nodelist list;
    if (!node::read_nodefile(path, list))
        return false;
    for (Node& node : list.nodes) {
        std::sort(node.roles.begin(), node.roles.end());
        if (std::none_of(node.roles.begin(), node.roles.end(),
                         [](const std::string& role) { return node::role_str_map.contains(role); }))
            node.roles.push_back(ROLE_COMPUTE);
    }
    config.layer_config.nodes = std::move(list.nodes);
    return true;
}

} // namespace

bool find_nodes(Config& config) {
    if (!config.common_opts.nodefile.empty() &&
        !parse_nodefile(config.common_opts.nodefile, config))
        return false;
    if (!config.operation_list[Config::COLLECT])
        return true;

    auto& nodes = config.layer_config.nodes;
    if (nodes.empty()) {
        ErrorLog(log::WARNING) << "Nodefile not specified. Attempting automatic node discovery.";
        node::discoverNodes(nodes);
    }
    if (nodes.empty()) {
        ErrorLog(log::ERROR) << "No nodes specified or discovered. Please refer to the "
                             << version::product_name
                             << " User Guide for information about how to specify nodes to "
                                "include in testing.";
        return false;
    }
    return true;
}

} // namespace gorv::preproc
