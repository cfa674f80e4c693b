#include "callers_settings.h"

#include "trindle/log.h"

#include <utility>

namespace gorv {

namespace {

PostprocessorOptions take_findings(PostprocessorOptions& last) {
    PostprocessorOptions next;
    next.nodes = std::move(last.nodes);
    next.diagnoses = std::move(last.diagnoses);
    next.diagnosed_signs = std::move(last.diagnosed_signs);
    next.undiagnosed_signs = std::move(last.undiagnosed_signs);
    next.analysis_outputs = std::move(last.analysis_outputs);
    next.mapped_diagnoses = std::move(last.mapped_diagnoses);
    next.final_reports = std::move(last.final_reports);
    return next;
}

} // namespace

CallersSettings::CallersSettings(Config& config, bool has_command_line)
    : config_(config), kept_(config), log_level_(log::LOG_LEVEL),
      has_command_line_(has_command_line) {
    for (std::size_t i = 0; i < SIGNALS.size(); ++i)
        sigaction(SIGNALS[i], nullptr, &handlers_[i]);
    PostprocessorOptions findings = take_findings(config.post_opts);
    if (has_command_line) {
        config = Config();
        config.post_opts = std::move(findings);
        return;
    }
    findings.severity = kept_.post_opts.severity;
    findings.outputFile = kept_.post_opts.outputFile;
    config.post_opts = std::move(findings);

    CommonOptions& options = config.common_opts;
    options.api_ctrl_enabled = true;
    options.fwd_attributes = std::make_shared<FWDAttributes>();
    options.fwd_attributes->fwd_file_list = kept_.common_opts.fwd_attributes->fwd_file_list;

    // A run that only reports keeps the groups that its findings name.
    options.update_cluster_definitions =
        config.operation_list[Config::COLLECT] || config.operation_list[Config::ANALYZE];
    if (options.update_cluster_definitions)
        options.subcluster_mapping.clear();
}

CallersSettings::~CallersSettings() {
    CommonOptions& options = config_.common_opts;
    options.fwd_attributes->resetComputedFields();

    CommonOptions& kept = kept_.common_opts;
    kept.update_cluster_definitions = false;
    kept.subcluster_mapping = std::move(options.subcluster_mapping);
    kept.base_cluster_definition = std::move(options.base_cluster_definition);

    config_.post_opts.severity = kept_.post_opts.severity;
    config_.post_opts.outputFile = std::move(kept_.post_opts.outputFile);
    kept_.post_opts = std::move(config_.post_opts);

    config_ = std::move(kept_);
    log::LOG_LEVEL = log_level_;

    // A tool only ends now, and must do so in peace: its clean-up may have begun.
    for (std::size_t i = 0; i < SIGNALS.size() && !has_command_line_; ++i)
        sigaction(SIGNALS[i], &handlers_[i], nullptr);
}

} // namespace gorv
