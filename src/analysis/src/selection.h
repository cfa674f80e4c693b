// Which of the stored results count. One counts for a node until the same provider has a newer one
// of it with the same option set; see Result in results.h for what nodes have told together.
#pragma once

#include "model/config.h"
#include "model/row.h"
#include "wessel/cluster.h"

#include <map>
#include <set>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

namespace gorv::analysis {

bool is_across_nodes(const datastore::Row& row);

// Nodes that belong together, as each has run with the next.
class Company {
public:
    void join(const std::vector<std::string>& nodes);
    // The same for all that belong together.
    const std::string& first_of(const std::string& node);

private:
    std::unordered_map<std::string, std::string> next_;
};

class Selection {
public:
    // All results take part, and all runs across nodes once more, also those whose host has run
    // again since. Hosts are called as in the list, which must have all nodes of a result that
    // counts. Refers to the first two arguments.
    Selection(const Config& config, const NsCluster::Cluster& list, const datastore::Rows& rows,
              const datastore::Rows& runs);

    bool counts(const datastore::Row& row);

    // What nodes that belong together have told in one collection.
    using Run = std::tuple<std::string, std::string, time_t, std::string>;
    Run run_of(const datastore::Row& row);

private:
    // Two collections can begin in the same second. A node alone has one result of each, so the one
    // stored last counts; a run across nodes may have several.
    using Moment = std::pair<time_t, int>;

    struct OptionSet {
        bool is_gone;                                            // from the configuration
        std::unordered_map<std::string, Moment> last_tests = {}; // by node
    };

    static Moment moment_of(const datastore::Row& row);
    void add(const datastore::Row& row);
    bool is_outdated(const datastore::Row& row, const std::vector<std::string>& nodes) const;
    Company& company_of(const datastore::Row& row);

    const Config& config_;
    const NsCluster::Cluster& list_;
    std::map<std::string, std::map<std::string, OptionSet>> option_sets_; // by provider
    std::map<std::tuple<std::string, std::string, time_t>, Company> companies_;
    std::set<Run> outdated_;
};

} // namespace gorv::analysis
