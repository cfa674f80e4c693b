// What the datastores hold when a collection begins, as far as it could be taken for the
// collection's own results.
#pragma once

#include "model/node.h"
#include "pimmet/host_names.h"

#include <ctime>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace gorv::collect {

struct EarlierRuns {
    std::time_t last = 0;           // the latest unique timestamp
    std::vector<std::string> hosts; // that results are stored of
};

// Nothing, after an error record, when a datastore can't be read.
std::optional<EarlierRuns> read_earlier_runs();

// Results are stored under the name that their node gives itself. That does harm where the analysis
// takes it for another node's, or finds only older results under the node's own.
class HostCheck {
public:
    HostCheck(const std::vector<gorv::Node>& nodes, const EarlierRuns& earlier);

    // Whether the results of a node may be stored under the host name. Says once for each node why
    // not.
    bool operator()(const std::string& node, const std::string& host);

private:
    gorv::node::HostNames names_;
    std::set<std::string> known_;   // nodes with earlier results
    std::set<std::string> refused_; // nodes
};

} // namespace gorv::collect
