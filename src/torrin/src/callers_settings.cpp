#include "callers_settings.h"

#include "trindle/log.h"

#include <utility>

namespace gorv {

namespace {

// What a report needs of an analysis.
void copy_analysis(const Config& from, Config& to) {
    to.common_opts.base_cluster_definition = from.common_opts.base_cluster_definition;
    to.common_opts.subcluster_mapping = from.common_opts.subcluster_mapping;
    to.post_opts.nodes = from.post_opts.nodes;
    to.post_opts.nodes_without_results = from.post_opts.nodes_without_results;
    to.post_opts.diagnoses = from.post_opts.diagnoses;
    to.post_opts.diagnosed_signs = from.post_opts.diagnosed_signs;
    to.post_opts.undiagnosed_signs = from.post_opts.undiagnosed_signs;
    to.post_opts.analysis_outputs = from.post_opts.analysis_outputs;
    to.post_opts.mapped_diagnoses = from.post_opts.mapped_diagnoses;
    to.post_opts.final_reports = from.post_opts.final_reports;
}

} // namespace

CallersSettings::CallersSettings(Config& config, bool has_command_line)
    : config_(config), kept_(config), log_level_(log::LOG_LEVEL) {
    for (std::size_t i = 0; i < SIGNALS.size(); ++i)
        sigaction(SIGNALS[i], nullptr, &handlers_[i]);
    if (has_command_line) {
        config = Config();
        return;
    }
    CommonOptions& options = config.common_opts;
    options.api_ctrl_enabled = true;
    options.fwd_attributes = std::make_shared<FWDAttributes>();
    options.fwd_attributes->fwd_file_list = kept_.common_opts.fwd_attributes->fwd_file_list;

    options.update_cluster_definitions =
        config.operation_list[Config::COLLECT] || config.operation_list[Config::ANALYZE];
    if (options.update_cluster_definitions) // else the run only reports the last analysis
        copy_analysis(Config(), config);
}

void CallersSettings::keep_analysis() {
    copy_analysis(config_, kept_);
}

CallersSettings::~CallersSettings() {
    config_.common_opts.fwd_attributes->resetComputedFields();
    kept_.common_opts.update_cluster_definitions = false;
    kept_.post_opts.passed = config_.post_opts.passed;
    config_ = std::move(kept_);

    log::LOG_LEVEL = log_level_;
    for (std::size_t i = 0; i < SIGNALS.size(); ++i)
        sigaction(SIGNALS[i], &handlers_[i], nullptr);
}

} // namespace gorv
