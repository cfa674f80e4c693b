#include "torrin/controller.h"

#include "KESTA_2/generic/exceptions.h"
#include "callers_settings.h"
#include "collect/collection_registry.h"
#include "collect/run_collect.h"
#include "node_groups.h"
#include "postprocessor/run_postprocessor.h"
#include "preprocessor/preprocessor.h"
#include "report_settings.h"
#include "rule_files.h"
#include "trindle/at_end.h"
#include "trindle/log.h"
#include "trindle/output_log.h"
#include "trindle/paths.h"
#include "wessel/analysis.h"

#include <csignal>
#include <exception>
#include <string_view>

namespace gorv {

namespace {

using log::ErrorLog;
using preproc::Preprocessor;

void write_to_screen() {
    log::OutputLog::set_out_streams("", std::ios::out | std::ios::trunc);
}

// Needs no database and no nodes.
int generate_rules(Config& config, int argc, char** argv) {
    Preprocessor::set_defaults_in_config(config);
    Preprocessor::update_paths(config);
    write_to_screen();
    const int read = Preprocessor::cmd_generate_solutions(argc, argv, config);
    const int written = write_rule_files(config); // also when some rules couldn't be read
    return read != 0 ? read : written;
}

int collect(Config& config) {
    const std::shared_ptr<GorvCollect> run = GorvCollect::createInstance().lock();
    // A later Ctrl-C cleans up after every run that is still registered.
    const AtEnd forget{[&] { CollectCollection::get_instance().lock()->deleteEntry(run); }};
    return run->run_collect(config);
}

} // namespace

int Controller::RunController(int argc, char** argv) {
    const std::shared_ptr<Config> config = config_;
    CallersSettings settings(*config, argv != nullptr);
    std::signal(SIGPIPE, SIG_IGN); // after "gorv | head" the files are still wanted
    std::signal(SIGXFSZ, SIG_IGN); // a file beyond "ulimit -f" is an error like a full disk
    int result = 1;
    try {
        result = run(config, settings, argc, argv);
    } catch (const log::AlreadyLogged&) {
        // The run has failed, and there is no more to say.
    } catch (const std::exception& error) {
        ErrorLog(log::ERROR) << error.what();
    } catch (const KESTA_2_18::exceptions::exception& error) {
        ErrorLog(log::ERROR) << error.get_message();
    } catch (...) {
        ErrorLog(log::ERROR) << "An extension has failed without saying why.";
    }
    write_to_screen(); // and no longer to the last report's file
    return result;
}

std::vector<std::shared_ptr<AnalysisOutput>> Controller::GetAnalysisResults() const {
    return config_->post_opts.analysis_outputs;
}

// The first stage that fails ends the run: later ones would judge what an earlier run left.
int Controller::run(const std::shared_ptr<Config>& config, CallersSettings& settings, int argc,
                    char** argv) {
    if (argv && argc > 1 && std::string_view(argv[1]) == "generate_rules")
        return generate_rules(*config, argc, argv);
    const auto& stages = config->operation_list;
    if (stages[Config::SNAPSHOT]) {
        ErrorLog(log::ERROR) << "The snapshot stage is not available.";
        return 1;
    }

    const int configured = Preprocessor().Run(*config, argc, argv);
    if (configured != 0)
        return configured == Preprocessor::NOTHING_TO_RUN ? 0 : configured;
    str::expand_path(config->post_opts.outputFile); // throws now rather than after hours
    if (config->common_opts.update_cluster_definitions && !build_node_groups(*config))
        return 1;

    int result = 0;
    if (stages[Config::COLLECT])
        result = collect(*config);
    if (result == 0 && stages[Config::ANALYZE])
        result = analyze(config, settings);
    if (result == 0 && stages[Config::POSTPROCESSOR])
        result = report(config);
    if (result == 0 && stages[Config::RULES_GENERATOR])
        result = write_rule_files(*config);
    return result;
}

int Controller::analyze(const std::shared_ptr<Config>& config, CallersSettings& settings) {
    if (const int result = analysis::run_analysis(*config); result != 0)
        return result;
    if (!config->operation_list[Config::POSTPROCESSOR]) { // which would do this
        complete_report_settings(*config);
        postprocessor::process_issues(config);
    }
    settings.keep_analysis();
    judged_fwds_.clear();
    for (const auto& [path, fwd] : config->common_opts.fwd_attributes->fwds)
        if (!fwd->skipped)
            judged_fwds_.insert(path);
    return 0;
}

int Controller::report(const std::shared_ptr<Config>& config) {
    if (config->post_opts.nodes.empty()) {
        ErrorLog(log::ERROR) << "There is nothing to report: no analysis has run.";
        return 1;
    }
    // A run that only reports has read the definitions anew, and may have been given others.
    for (const auto& [path, fwd] : config->common_opts.fwd_attributes->fwds)
        if (!judged_fwds_.contains(path)) {
            fwd->skipped = true;
            fwd->pass = false;
        }
    complete_report_settings(*config);
    return postprocessor::run_postprocessor(config);
}

} // namespace gorv
