// The first step of every report: findings get their texts, categories and order.
#pragma once

#include "postprocessor/extension.h"

#include <memory>

namespace gorv::postprocessor {

struct IssueProcessor {
    // Renders the findings in the configuration, gives each its category, drops those of
    // nodes outside the filter, and sorts them. Throws std::runtime_error when a message
    // catalogue can't be read.
    static void ProcessIssues(const std::shared_ptr<Config>& config);
    // The same, and the data get the rendered messages of final_reports as their "reports".
    static void ProcessIssues(const std::shared_ptr<Config>& config,
                              PostprocessorExtensionData& data);

    // Whether the filter drops the finding.
    static bool Exclude(const AnalysisOutput& finding, const Filter& filter);
};

} // namespace gorv::postprocessor
