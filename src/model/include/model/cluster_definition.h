// A group of nodes and the framework definitions that run on it.
#pragma once

#include "model/constants.h"
#include "model/fwd.h"
#include "model/node.h"

#include <map>
#include <memory>
#include <set>
#include <string>

namespace gorv {

// Nodes count as the same when they have the same name. The methods are part of
// the configuration library (galder).
class ClusterDefinition {
public:
    using fwd_list_type = std::set<std::shared_ptr<const FwdNode>>;

    // The node is in the group afterwards; false when one of its name was there.
    bool insert_node_instance(const Node& node);
    // The group's node of that name, or an empty pointer.
    Node_export_type is_node_present(const Node& node) const;
    int getNodeListSize() const;
    const NodeList_type& get_default_node_list() const { return nodeList; }
    std::set<std::string> get_node_names() const;
    // The nodes that other does not hold.
    NodeList_type get_nodes_difference(const ClusterDefinition& other) const;

    // Full paths and short names of the definitions mapped to the group.
    std::set<std::string> get_root_fwd_path() const;
    std::set<std::string> get_root_fwd_names() const;

    // Whether there is anything to run and something to run it on.
    bool is_valid_data() const;

    std::string subcluster = DEFAULT_CLUSTER;
    fwd_list_type mappedFwd;
    bool generated = false; // made by the system, not named by the user
    // For the group of all remaining nodes: the user's groups that it leaves out.
    std::set<std::string> excluded_groups;
    // For the group of all nodes: a definition and those removed from below it.
    std::map<std::string, std::set<std::string>> excluded_fwds;
    NodeList_type hostnames;
    NodeList_type nodeList;
};

using ClusterDefinitionMapping_type_ptr = std::shared_ptr<ClusterDefinition>;
using ClusterDefinitionMapping_type = std::map<std::string, ClusterDefinitionMapping_type_ptr>;

} // namespace gorv
