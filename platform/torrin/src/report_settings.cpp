#include "report_settings.h"

#include "model/analysis_output.h"

#include <algorithm>

namespace gorv {

namespace {

constexpr int default_fail_level = 25; // warnings

// The whole band counts: a warning of severity 30 fails a run with the level "warning",
// and so does one of 70.
bool fails(const AnalysisOutput& finding, int fail_level) {
    return !finding.suppressed &&
           std::ranges::any_of(util::SEVERITY_LEVELS, [&](const auto& level) {
               const auto& [low, high, severity] = level.second;
               return low <= finding.severity && finding.severity <= high && high >= fail_level;
           });
}

bool has_passed(const PostprocessorOptions& options) {
    const int level = options.severity == -1 ? default_fail_level : options.severity;
    return std::ranges::none_of(
        std::array{&options.diagnoses, &options.diagnosed_signs, &options.undiagnosed_signs},
        [&](const auto* findings) {
            return std::ranges::any_of(
                *findings, [&](const auto& finding) { return fails(*finding, level); });
        });
}

} // namespace

void complete_report_settings(Config& config) {
    PostprocessorOptions& options = config.post_opts;
    options.passed = has_passed(options);
    for (auto& [diagnosis, signs] : options.mapped_diagnoses) {
        std::ranges::sort(signs);
        signs.erase(std::ranges::unique(signs).begin(), signs.end());
    }

    // Findings without a category of their own come under this one.
    options.message_categories.insert("FUNCTIONALITY");

    // No rule and no definition names the finding that a check couldn't run.
    options.mapped_signs[ENGINE_GENERATED_SIGN];
    config.a_opts.message_category_map.emplace(ENGINE_GENERATED_SIGN, "ERROR");
    const auto& roots = config.common_opts.fwd_attributes->fwd_roots;
    if (!roots.empty())
        roots.front()->fwd->message_catalogs.push_back(
            {{"execution.xmc"}, config.layer_config.install_path + "/etc/messages/"});
}

} // namespace gorv
