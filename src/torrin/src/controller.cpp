#include "torrin/controller.h"

#include "KESTA_2/generic/exceptions.h"
#include "collect/collection_registry.h"
#include "collect/run_collect.h"
#include "node_groups.h"
#include "postprocessor/run_postprocessor.h"
#include "preprocessor/preprocessor.h"
#include "process_settings.h"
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
#include <utility>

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

// A configuration of the run's own, as the readers only add to what they find. Definitions and
// their places in the tree own each other; that ends with it.
std::shared_ptr<Config> begin_run(const Config& settings) {
    const std::shared_ptr<Config> run(new Config(settings), [](Config* config) {
        config->common_opts.fwd_attributes->resetComputedFields();
        delete config;
    });
    CommonOptions& options = run->common_opts;
    options.fwd_attributes = std::make_shared<FWDAttributes>();
    options.fwd_attributes->fwd_file_list = settings.common_opts.fwd_attributes->fwd_file_list;
    return run;
}

int analyze(const std::shared_ptr<Config>& config) {
    if (const int result = analysis::run_analysis(*config); result != 0)
        return result;
    if (!config->operation_list[Config::POSTPROCESSOR]) { // which would do this
        complete_report_settings(*config);
        postprocessor::process_issues(config);
    }
    return 0;
}

int report(const std::shared_ptr<Config>& config) {
    complete_report_settings(*config);
    return postprocessor::run_postprocessor(config);
}

// What is reported is the last analysis; how, the caller's settings say.
int report_last_analysis(const Config& settings) {
    if (!settings.judged) {
        ErrorLog(log::ERROR) << "There is nothing to report: no analysis has run.";
        return 1;
    }
    const auto run = std::make_shared<Config>(*settings.judged);
    run->common_opts.log_level = settings.common_opts.log_level;
    run->post_opts.severity = settings.post_opts.severity;
    run->post_opts.outputFile = settings.post_opts.outputFile;
    run->post_opts.postproc_extensions = settings.post_opts.postproc_extensions;
    return report(run);
}

// The first stage that fails ends the run: later ones would judge what an earlier run left.
// `judged` becomes the run itself as soon as it has judged.
int run_stages(const std::shared_ptr<Config>& run, int argc, char** argv,
               std::shared_ptr<const Config>& judged) {
    if (argv && argc > 1 && std::string_view(argv[1]) == "generate_rules")
        return generate_rules(*run, argc, argv);
    const auto& stages = run->operation_list;
    if (stages[Config::SNAPSHOT]) {
        ErrorLog(log::ERROR) << "The snapshot stage is not available.";
        return 1;
    }

    const bool only_reports = !argv && stages.to_ulong() == 1 << Config::POSTPROCESSOR;
    run->common_opts.update_cluster_definitions = !only_reports;
    run->common_opts.api_ctrl_enabled = !argv;
    const int configured = Preprocessor().Run(*run, argc, argv);
    if (configured != 0)
        return configured == Preprocessor::NOTHING_TO_RUN ? 0 : configured;
    str::expand_path(run->post_opts.outputFile); // throws now rather than after hours
    if (const std::string file = postprocessor::endangered_file(*run);
        stages[Config::POSTPROCESSOR] && !file.empty()) {
        ErrorLog(log::ERROR) << "A report would overwrite " << file
                             << ", which this run reads. Choose another name for the log.";
        return 1;
    }
    if (const std::string file = postprocessor::unwritable_file(*run);
        stages[Config::POSTPROCESSOR] && !file.empty()) {
        ErrorLog(log::ERROR) << "Error opening output file " << file;
        return 1;
    }
    if (only_reports)
        return report_last_analysis(*run);
    if (stages[Config::ANALYZE])
        postprocessor::check_messages(*run);
    run->judged = nullptr;
    if (!build_node_groups(*run))
        return 1;

    int result = 0;
    if (stages[Config::COLLECT])
        result = collect(*run);
    if (result == 0 && stages[Config::ANALYZE]) {
        result = analyze(run);
        if (result == 0)
            judged = run;
    }
    if (result == 0 && stages[Config::POSTPROCESSOR])
        result = report(run);
    if (result == 0 && stages[Config::RULES_GENERATOR])
        result = write_rule_files(*run);
    return result;
}

} // namespace

int Controller::RunController(int argc, char** argv) {
    const ProcessSettings process;
    std::signal(SIGPIPE, SIG_IGN); // after "gorv | head" the files are still wanted
    std::signal(SIGXFSZ, SIG_IGN); // a file beyond "ulimit -f" is an error like a full disk
    const std::shared_ptr<Config> settings = config_;
    int result = 1;
    try {
        // One with a command line begins as in a shell, without the settings that a program has
        // made.
        result = run_stages(begin_run(argv ? Config() : *settings), argc, argv, settings->judged);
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
    if (!config_->judged)
        return {};
    return config_->judged->post_opts.analysis_outputs;
}

} // namespace gorv
