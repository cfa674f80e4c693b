// Which of the stored results count: see Result in results.h.
#pragma once

#include "model/config.h"
#include "model/row.h"
#include "wessel/cluster.h"

#include <ctime>
#include <map>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace gorv::analysis {

class Selection {
public:
    // The rows must have the last ones of each host. They call their hosts as the list does, which
    // has all nodes of the run. Refers to the first two arguments.
    Selection(const Config& config, const NsCluster::Cluster& list, const datastore::Rows& rows);

    // Whether it tells of a node in the list and isn't outdated.
    bool counts(const datastore::Row& row) const;
    // The node of a result, or the subclusters of a run across nodes.
    std::vector<std::string> subjects_of(const datastore::Row& row) const;

private:
    // Two collections can begin in the same second. A node alone has one result of each, so the one
    // stored last counts; a run across nodes may have several.
    using Moment = std::pair<time_t, int>;

    struct OptionSet {
        bool is_gone;                                            // from the configuration
        std::unordered_map<std::string, Moment> last_tests = {}; // of what subjects_of returns
    };

    bool runs_across_nodes(const datastore::Row& row) const;
    Moment moment_of(const datastore::Row& row) const;

    const Config& config_;
    const NsCluster::Cluster& list_;
    std::map<std::string, std::map<std::string, OptionSet>> option_sets_; // by provider
};

} // namespace gorv::analysis
