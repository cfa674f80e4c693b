// How the log writes one issue.
#pragma once

#include "postprocessor/extension.h"

#include <string>

namespace gorv_output_log {

using gorv::postprocessor::CollapsedAnalysisOutput;
using gorv::postprocessor::PostprocessorExtensionData;

struct IssuePrinting {
    // Everything known about the issue, behind its number.
    static void PrintOutput(const CollapsedAnalysisOutput& issue,
                            const PostprocessorExtensionData& data, const std::string& number);

    // "node[1-2]"
    static std::string nodes_text(const CollapsedAnalysisOutput& issue);

    // What links_text names.
    static std::string links_label(const CollapsedAnalysisOutput& issue);
    // The observations that a diagnosis rests on, or the diagnoses that rest on an
    // observation. Empty when there are none.
    static std::string links_text(const CollapsedAnalysisOutput& issue, bool with_sub_ids);
};

} // namespace gorv_output_log
