#include "wessel/cluster.h"

namespace NsCluster {

Cluster::Cluster(std::vector<Node> nodes, const std::vector<Node>& others)
    : nodes_(std::move(nodes)) {
    const std::vector<Node>* const lists[] = {&nodes_, &others};
    for (const auto* list : lists)
        for (const Node& node : *list) {
            by_name_.emplace(node->name, node);
            host_names_.add(*node);
        }
    for (const auto* list : lists)
        for (const Node& node : *list)
            for (const std::string& alias : node->aliases)
                by_name_.emplace(alias, node);
}

std::pair<bool, Cluster::Node> Cluster::find(const std::string& host) const {
    const auto found = by_name_.find(host);
    return found == by_name_.end() ? std::pair(false, Node()) : std::pair(true, found->second);
}

} // namespace NsCluster

namespace gorv {

bool is_valid(const cluster_find_return_type& found) {
    return found.first && found.second;
}

const Node& get_node(const cluster_find_return_type& found) {
    return *found.second;
}

bool load_utils::is_host_loaded(const NsCluster::Cluster& cluster, const std::string& host,
                                Node& node, const std::string&) {
    const auto found = cluster.find(host);
    if (is_valid(found))
        node = get_node(found);
    return is_valid(found);
}

} // namespace gorv
