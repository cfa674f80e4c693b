#include "nodes.h"

#include "model/version.h"
#include "pimmet/nodelist.h"
#include "trindle/log.h"

namespace gorv::preproc {

namespace {

using log::ErrorLog;

bool parse_nodefile(const std::string& path, Config& config) {
    node::Nodelist list;
    if (!node::read_nodefile(path, list))
        return false;
    config.layer_config.nodes = std::move(list.nodes);
    return true;
}

} // namespace

bool find_nodes(Config& config) {
    if (!config.common_opts.nodefile.empty() &&
        !parse_nodefile(config.common_opts.nodefile, config))
        return false;

    auto& nodes = config.layer_config.nodes;
    const bool collects = config.operation_list[Config::COLLECT];
    if (nodes.empty() && collects) {
        ErrorLog(log::WARNING) << "Nodefile not specified. Attempting automatic node discovery.";
        node::discoverNodes(nodes);
    }
    if (nodes.empty() && collects) {
        ErrorLog(log::ERROR) << "No nodes specified or discovered. Please refer to the "
                             << version::product_name
                             << " User Guide for information about how to specify nodes to "
                                "include in testing.";
        return false;
    }
    for (Node& node : nodes) {
        if (config.c_opts.ignore_subclusters)
            node.subcluster.clear();
        node::complete(node);
    }
    return true;
}

} // namespace gorv::preproc
