#include "model/cluster_definition.h"

#include <algorithm>
#include <iterator>

namespace gorv {

namespace {

std::set<std::string> texts_of_fwds(const ClusterDefinition& group, std::string Fwd::*text) {
    std::set<std::string> result;
    for (const auto& node : group.mappedFwd)
        result.insert((*node->fwd).*text);
    return result;
}

} // namespace

bool ClusterDefinition::insert_node_instance(const Node& node) {
    return nodeList.insert(std::make_shared<Node>(node)).second;
}

Node_export_type ClusterDefinition::is_node_present(const Node& node) const {
    auto found = nodeList.find(node.name);
    return found == nodeList.end() ? nullptr : *found;
}

int ClusterDefinition::getNodeListSize() const {
    return int(nodeList.size());
}

std::set<std::string> ClusterDefinition::get_node_names() const {
    std::set<std::string> names;
    for (const auto& node : nodeList)
        names.insert(node->name);
    return names;
}

NodeList_type ClusterDefinition::get_nodes_difference(const ClusterDefinition& other) const {
    NodeList_type result;
    std::set_difference(nodeList.begin(), nodeList.end(), other.nodeList.begin(),
                        other.nodeList.end(), std::inserter(result, result.end()), CompareNodes());
    return result;
}

std::set<std::string> ClusterDefinition::get_root_fwd_path() const {
    return texts_of_fwds(*this, &Fwd::full_path);
}

std::set<std::string> ClusterDefinition::get_root_fwd_names() const {
    return texts_of_fwds(*this, &Fwd::name);
}

bool ClusterDefinition::is_valid_data() const {
    return !nodeList.empty() && !mappedFwd.empty();
}

} // namespace gorv
