// The checks of a group that couldn't run. No rule finds anything there, so each becomes a sign of
// its own, with the texts of etc/messages/execution.xmc.
#pragma once

#include "findings.h"

#include <map>
#include <set>
#include <string>
#include <vector>

namespace gorv::analysis {

class FailedChecks {
public:
    // Begins with the providers: those that have no description, ended with an error, lacked the
    // tool to look with, or have no result of a node that they run on. A node without any result
    // gets only one sign. Refers to both arguments.
    FailedChecks(const Group& group, const CommonOptions& options);

    void add_plugin(const std::string& name, const std::string& reason);
    void add_unreadable(const datastore::Row& row, const std::string& reason);
    // Which rules it were isn't known: no definition of the group passes.
    void add_rules(const std::string& reason);
    // The same for what the site expects of the facts.
    void add_expected_values(const std::string& reason);

    const Findings& signs() const { return signs_; }
    // The nodes on which some provider has ended well.
    const std::set<std::string>& known_nodes() const { return known_nodes_; }
    // The providers that couldn't run on a node, and the rows of those that have left one.
    std::set<std::string> unknown_on(const std::string& node) const;
    const std::vector<const datastore::Row*>& rows() const { return rows_; }

private:
    void add_rows();
    void add_missing_results();
    bool is_alone(const Node& node, const Fwd& fwd) const;
    bool can_run(const provider_config& provider) const;
    void add_row(const datastore::Row& row, const std::string& reason);
    bool has_failed(const datastore::Row& row) const;
    // The nodes that a row's status tells of.
    std::set<std::string> nodes_of(const datastore::Row& row) const;

    const Group& group_;
    const CommonOptions& options_;
    const std::map<std::string, std::string> files_ = database_files();
    Findings signs_;
    std::set<std::string> known_nodes_;
    std::map<std::string, std::set<std::string>> unknown_; // by node
    std::vector<const datastore::Row*> rows_;
};

} // namespace gorv::analysis
