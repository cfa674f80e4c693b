// The analysed machines, as plug-ins look them up.
#pragma once

#include "model/node.h"
#include "pimmet/host_names.h"

#include <cstddef>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

namespace NsCluster {

class Cluster {
public:
    using Node = std::shared_ptr<const gorv::Node>;

    Cluster() = default;
    // The functions that look a host up also find the others, which are no nodes of the cluster.
    explicit Cluster(std::vector<Node> nodes, const std::vector<Node>& others = {});

    // The node of that name, else the one with that alias. Names must be equal to
    // the letter: no case is folded, no domain cut off.
    std::pair<bool, Node> find(const std::string& host) const;
    // The name of the node that a host in a result is, where one of the two may lack its domain.
    // Empty when there is none.
    std::string name_of(const std::string& host) const { return host_names_.find(host); }

    // Every node once, always in the same order.
    std::vector<Node>::const_iterator begin() const { return nodes_.begin(); }
    std::vector<Node>::const_iterator end() const { return nodes_.end(); }
    std::size_t size() const { return nodes_.size(); }

private:
    std::vector<Node> nodes_;
    std::map<std::string, Node, std::less<>> by_name_; // aliases too
    gorv::node::HostNames host_names_;
};

} // namespace NsCluster

namespace gorv {

// Whether Cluster::find met a node, and that node.
bool is_valid(const cluster_find_return_type& found);
const Node& get_node(const cluster_find_return_type& found);

// What nodes that are compared have in common: subcluster, architecture and roles.
inline auto kind_of(const Node& node) {
    return std::tuple(node.subcluster, node.architecture, node.roles);
}

namespace load_utils {

// Whether the host is a node of the cluster; `node` is a copy of it then.
bool is_host_loaded(const NsCluster::Cluster& cluster, const std::string& host, Node& node,
                    const std::string& provider);

} // namespace load_utils
} // namespace gorv
