// What the analysis of a group found.
#pragma once

#include "group.h"
#include "model/analysis_output.h"
#include "model/config.h"
#include "wessel/environment.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace gorv::analysis {

using Findings = std::vector<std::shared_ptr<AnalysisOutput>>;

// Files a finding of these nodes under its subcluster. Without groups of the user's those are
// the nodes' own, so a finding of several is split.
void add_finding(Findings& findings, const AnalysisOutput& finding,
                 const std::set<std::string>& nodes, const Group& group);

// The instances of a result class (SIGN, DIAGNOSIS). A finding without nodes is one of all
// nodes; one of hosts that aren't in the group is dropped. Sets all_read to false, after an error
// record, when a severity is none.
Findings read_findings(const Environment& environment, const std::string& class_name,
                       const Group& group, bool& all_read);

// The files of the open databases, by the name that their rows have for them.
std::map<std::string, std::string> database_files();

// Marks the findings that the configuration doesn't want to see.
void suppress(const Findings& findings, const std::vector<Suppression>& suppressions,
              const NsCluster::Cluster& cluster);

} // namespace gorv::analysis
