#include "report_settings.h"

#include "model/analysis_output.h"
#include "model/severity.h"
#include "postprocessor/issue_processor.h"

#include <algorithm>

namespace gorv {

namespace {

// A check that couldn't run might have found anything.
bool fails(const AnalysisOutput& finding, int fail_level) {
    const postprocessor::SeverityBand* band = postprocessor::find_band(finding.severity);
    return !finding.suppressed &&
           (finding.id == ENGINE_GENERATED_SIGN || (band && band->fails(fail_level)));
}

bool has_passed(const Config& config) {
    const PostprocessorOptions& options = config.post_opts;
    const int level = options.severity == -1 ? postprocessor::default_fail_level : options.severity;
    return std::ranges::none_of(options.analysis_outputs, [&](const auto& finding) {
        return fails(*finding, level) &&
               !postprocessor::IssueProcessor::Exclude(*finding, config.a_opts.filter);
    });
}

} // namespace

void complete_report_settings(Config& config) {
    PostprocessorOptions& options = config.post_opts;
    options.passed = has_passed(config);
    for (auto& [diagnosis, signs] : options.mapped_diagnoses) {
        std::ranges::sort(signs);
        signs.erase(std::ranges::unique(signs).begin(), signs.end());
    }

    // Findings without a category of their own come under this one.
    options.message_categories.insert("FUNCTIONALITY");

    // No rule and no definition names the finding that a check couldn't run.
    options.mapped_signs[ENGINE_GENERATED_SIGN];
    config.a_opts.message_category_map.emplace(ENGINE_GENERATED_SIGN, "ERROR");
}

} // namespace gorv
