// What the analysis of a group found.
#pragma once

#include "group.h"
#include "model/analysis_output.h"
#include "model/config.h"
#include "wessel/environment.h"

#include <memory>
#include <string>
#include <vector>

namespace gorv::analysis {

using Findings = std::vector<std::shared_ptr<AnalysisOutput>>;

// The instances of a result class (SIGN, DIAGNOSIS). A finding without nodes is one of all
// nodes; one of hosts that aren't in the group is dropped.
Findings read_findings(const Environment& environment, const std::string& class_name,
                       const Group& group);

// A sign for each provider that ended with an error or has no result of a node that it runs on;
// only one for a node without any result.
Findings find_failed_providers(const ProviderConfigs& providers, const Group& group);

// Marks the findings that the configuration doesn't want to see.
void suppress(const Findings& findings, const std::vector<Suppression>& suppressions);

} // namespace gorv::analysis
