// Nodes that are judged together, with the framework definitions that judge them.
#pragma once

#include "model/cluster_definition.h"
#include "model/config.h"
#include "model/provider.h"
#include "results.h"
#include "wessel/extension.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace gorv::analysis {

// Whether the node has a role that the provider is for.
bool runs_on(const provider_config& provider, const Node& node);

struct Group {
    // All nodes of the run have learnt their architecture. Takes the results that tell of the
    // group's nodes, and of others what pairs have reached and whether MPI runs there, but for
    // those of providers that only other groups' definitions have.
    Group(const ClusterDefinition& definition, const Nodes& all, std::vector<Result> stored,
          const Config& config);
    Group(const Group&) = delete;
    Group& operator=(const Group&) = delete;

    // Whether the provider is for a role that some node of the run has.
    bool has_node_for(const provider_config& provider) const;

    // The result that a fact rests on, null when it's none of these.
    Result* find_result(const std::string& database, std::int64_t row_id);

    std::set<std::string> node_names() const;
    // The group's nodes among the hosts; a host may be a list with commas.
    std::set<std::string> find_nodes(const std::vector<std::string>& hosts) const;

    std::string name; // the subcluster
    // The mapped definitions and all that they include, each once.
    std::vector<std::shared_ptr<Fwd>> fwds;
    std::map<std::string, const provider_config*> providers; // of these definitions
    Nodes nodes;
    // The run's nodes outside the group. A run across nodes may have begun there, or measured the
    // way to them.
    Nodes others;
    NsCluster::Cluster cluster;  // the group's nodes
    NsCluster::Cluster run;      // the same, but it also finds the others
    std::vector<Result> results; // without their output
    // What plug-ins read, by provider: the results that tell something. Those in the second have
    // been begun by a node outside the group.
    std::shared_ptr<Extension::ProviderData> rows = std::make_shared<Extension::ProviderData>();
    std::shared_ptr<Extension::ProviderData> guest_rows =
        std::make_shared<Extension::ProviderData>();

private:
    std::map<std::pair<std::string, std::int64_t>, std::size_t> places_; // of results, by row
};

} // namespace gorv::analysis
