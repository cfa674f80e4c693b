// Nodes that are judged together, with the framework definitions that judge them.
#pragma once

#include "model/cluster_definition.h"
#include "model/config.h"
#include "model/provider.h"
#include "wessel/extension.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace gorv::analysis {

// Whether the node has a role that the provider is for.
bool runs_on(const provider_config& provider, const Node& node);

struct Group {
    // `all` are the nodes of the run; null stands for those of the group.
    explicit Group(const ClusterDefinition& definition, const ClusterDefinition* all = nullptr);
    Group(const Group&) = delete;
    Group& operator=(const Group&) = delete;

    // Takes the rows that tell of the group's nodes, and those of all pairs, but for those of
    // providers that only the definitions of other groups have. Gives the nodes the names that the
    // node list has. Nodes learn their architecture from them.
    void take_rows(std::vector<datastore::Row> stored, const Config& config);

    std::set<std::string> node_names() const;
    // The group's nodes among the hosts; a host may be a list with commas.
    std::set<std::string> find_nodes(const std::vector<std::string>& hosts) const;
    // Those that a row tells of.
    std::set<std::string> nodes_of(const datastore::Row& row) const;
    const std::vector<datastore::Row>& rows_of(const std::string& provider) const;

    // Whether the provider is for a role that some node of the run has, or has told something.
    bool has_node_for(const provider_config& provider) const;

    std::string name; // the subcluster
    // The mapped definitions and all that they include, each once.
    std::vector<std::shared_ptr<Fwd>> fwds;
    std::map<std::string, const provider_config*> providers; // of these definitions
    std::vector<std::shared_ptr<Node>> nodes;
    // The run's nodes outside the group. A run across nodes may have begun there, or measured the
    // way to them.
    std::vector<std::shared_ptr<Node>> others;
    NsCluster::Cluster cluster; // the group's nodes
    NsCluster::Cluster run;     // the same, but it also finds the others
    std::shared_ptr<Extension::ProviderData> rows = std::make_shared<Extension::ProviderData>();
    // Those of runs that a node outside the group has started.
    std::shared_ptr<Extension::ProviderData> guest_rows =
        std::make_shared<Extension::ProviderData>();
    // The nodes that both tell of, by provider.
    std::map<std::string, std::set<std::string>> members;
};

} // namespace gorv::analysis
