// What the analysis reads of the datastores: each result that counts, with the nodes that it tells
// of. The one place that decides it.
#pragma once

#include "model/config.h"
#include "model/row.h"
#include "wessel/cluster.h"

#include <ctime>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <vector>

namespace gorv::analysis {

// A result counts for a node until the same provider has a newer one of it with the same option
// set. What nodes have told together counts until any of their subcluster are tested so again: the
// others are unknown then. So they are when one of them is no longer in the node list.
struct Result {
    // What a provider has told at a time with an option set of a node, or of a subcluster's nodes
    // together.
    using Collection = std::tuple<std::string, std::string, time_t, std::string>;

    datastore::Row row;                  // its hosts are called as in the node list
    std::set<std::string> nodes;         // that it tells of
    std::vector<Collection> collections; // several only where subclusters have run together
    long run = 0; // the same for what nodes have told together, 0 for a node alone
    bool has_output = false;
    std::optional<std::string> missing_program; // that the provider has looked for in vain
    std::string failure;       // why it tells nothing, as "exit status: 3"; empty where it does
    bool is_explained = false; // that may be so for other nodes' sake
};

using Nodes = std::vector<std::shared_ptr<Node>>;

// Those of the run's definitions, in the order of storing. Tells the nodes their architecture.
// Throws log::AlreadyLogged when a datastore can't be read.
std::vector<Result> read_results(const Config& config, const Nodes& nodes);

} // namespace gorv::analysis
