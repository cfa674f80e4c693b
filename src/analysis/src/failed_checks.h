// The checks of a group that couldn't run. No rule finds anything there, so each becomes a sign of
// its own for each node, with the texts of etc/messages/execution.xmc.
#pragma once

#include "findings.h"

#include <map>
#include <set>
#include <string>
#include <vector>

namespace gorv::analysis {

class FailedChecks {
public:
    // Begins with the results that tell nothing, and with the providers that have none of a node
    // that they are for. A node without any result gets only one sign. Refers to the group.
    FailedChecks(const Group& group, const CommonOptions& options);

    // For a result that was taken for a good one.
    void add_result(const Result& result, const std::string& reason);
    void add_plugin(const std::string& name, const std::string& reason);
    // For a rule that judges facts of a class which no plug-in of the group makes.
    void add_rule(const std::string& name, const std::string& class_name);
    // Which rules it were isn't known: no definition of the group passes.
    void add_rules(const std::string& reason);
    // The same for what the site expects of the facts.
    void add_expected_values(const std::string& reason);

    const Findings& signs() const { return signs_; }
    // The nodes of which some provider has told something.
    const std::set<std::string>& known_nodes() const { return known_nodes_; }

private:
    void add(const AnalysisOutput& sign, const std::set<std::string>& nodes);
    void add_missing_results(const CommonOptions& options);

    const Group& group_;
    const std::map<std::string, std::string> files_ = database_files();
    Findings signs_;
    std::set<std::string> known_nodes_;
};

} // namespace gorv::analysis
