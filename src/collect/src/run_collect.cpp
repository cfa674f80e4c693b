#include "collect/run_collect.h"

#include "collect/accumulate_server.h"
#include "collect/collection_registry.h"
#include "earlier_runs.h"
#include "keeve/datastore.h"
#include "more_open_files.h"
#include "own_address.h"
#include "preprocessor/collector_settings.h"
#include "provider/interrupt_thread.h"
#include "provider_runs.h"
#include "silence_watch.h"
#include "trindle/at_end.h"
#include "trindle/classic_locale.h"
#include "trindle/files.h"
#include "trindle/library.h"
#include "trindle/log.h"
#include "trindle/output_log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"
#include "use_mark.h"

#include <czmq.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <exception>
#include <filesystem>
#include <future>
#include <iostream>
#include <map>
#include <optional>
#include <thread>

using namespace gorv;
using namespace gorv::collect;
using namespace std::chrono_literals;

namespace {

// How long results may still be on their way after the last provider has ended.
constexpr auto LAST_RESULTS = 30s;

// How much longer than its slowest provider a launch may be without a result.
constexpr auto PATIENCE = 60s;

// Files that a run opens however few the nodes are, and as many connections as a stranger can make
// from one address.
constexpr std::size_t FURTHER_FILES = 65536;

int failed(const std::string& why) {
    log::ErrorLog(log::ERROR) << why;
    return 1;
}

void debug(const std::string& text) {
    log::ErrorLog(log::DEBUG) << text;
}

// The datastore that takes the results. Nothing, after an error record, when there is none.
std::optional<provider_output::Datastore> find_target() {
    const char* reason = "collection only supports SQLite databases";
    for (const auto& opened : datastore::DataStoreParseUtility::get_datastore_vector()) {
        const datastore::DataStoreConfig& config = opened.first;
        if (!config.source_types[0] || config.type != datastore::DatabaseType::SQLITE)
            continue;
        std::string source;
        bool read_only = true;
        parse_sqlite_params(config.source_parameters, source, read_only);
        if (!read_only)
            return opened;
        reason = "A collection needs a database without read_only=true";
    }
    log::ErrorLog(log::ERROR) << reason;
    return std::nullopt;
}

std::future<bool> start_server(serverd& server, const Config& config,
                               const provider_output::Datastore& target) {
    CollectConfig settings = config.collect_config;
    if (settings.network_interface.empty())
        settings.network_interface = address_for_nodes(config.layer_config.nodes);
    zsys_interrupted = 0;
    // The server keeps values of its own: a clean-up may clear those of the others.
    return std::async(std::launch::async, [&server, settings, target] {
        const ClassicLocale locale;
        return server.accumulate(settings, target);
    });
}

} // namespace

std::weak_ptr<GorvCollect> GorvCollect::createInstance() {
    const auto run = std::make_shared<GorvCollect>();
    CollectCollection::get_instance().lock()->insert(run);
    return run;
}

GorvCollect::GorvCollect() = default;
GorvCollect::~GorvCollect() = default;

int GorvCollect::run_collect(Config& config) {
    // The environment may hold secrets, and the run's key is one: neither stays on the shared disk.
    const AtEnd remove_files{[this] {
        use_marks_.clear();
        std::error_code error;
        for (const std::string& directory : {run_dir_, env_dir_})
            std::filesystem::remove_all(directory, error);
    }};
    const int status = collect(config);
    wait_if_interrupted();
    return status;
}

int GorvCollect::collect(Config& config) {
    const std::string auxiliary_path = config.collect_config.provider_aux_path;
    if (!preproc::set_default_provider_paths(config.collect_config,
                                             config.layer_config.install_path)) {
        std::cerr << "The binary is located in a directory that is too deep for this tool to "
                     "function properly\n";
        return 1;
    }

    if (config.collect_config.gorv_collection_timeout <= 0)
        return failed(
            "The gorv_collection_timeout of the collector leaves no time to run anything.");

    std::unique_lock setting_up(set_up_);
    on_interrupt(CollectCollection::terminate_collection);
    if (!loadExtension(config.collect_config.extension) || !share_files(config, auxiliary_path))
        return 1;
    const std::optional<provider_output::Datastore> target = find_target();
    if (!target)
        return 1;
    if (config.common_opts.m_provider_configs.empty())
        return failed("No valid providers selected");
    const std::optional<EarlierRuns> earlier = read_earlier_runs();
    if (!earlier)
        return 1;
    for (const Node& node : config.layer_config.nodes)
        node_names_.insert(node.name);
    close_delay_ = config.c_opts.database_close_delay;

    // Each node's connection is an open file, and the usual limit is 1024. Beyond it the database
    // couldn't open its journal.
    const MoreOpenFiles room(node_names_.size() + FURTHER_FILES);
    server_ = std::make_unique<serverd>(run_dir_, HostCheck(config.layer_config.nodes, *earlier));
    std::future<bool> stored = start_server(*server_, config, *target);
    const AtEnd stop_server{[this] { server_->running = false; }};
    endpoint_ = server_->get_endpoint();
    if (endpoint_.empty())
        return 1;
    setting_up.unlock();
    wait_if_interrupted();

    bool good = false;
    try {
        good = run(config, earlier->last);
    } catch (const std::exception& error) { // what has come is stored nevertheless
        log::ErrorLog(log::ERROR) << config.collect_config.extension << ": " << error.what();
    }
    if (!good)
        log::ErrorLog(log::ERROR) << "Error running data providers";
    good &= await_results(stored);
    if (cleanup())
        debug("gorv-collect temp-shared location deleted");
    else
        log::ErrorLog(log::INFO) << "gorv-collect unable to cleanup shared location";
    log::ErrorLog(log::NOTICE) << "gorv-collect is done";
    return good ? 0 : 1;
}

// Stops the server. False, after error records, unless every result is in the database.
bool GorvCollect::await_results(std::future<bool>& stored) {
    log::ErrorLog(log::NOTICE) << "Stopping the accumulate server";
    std::this_thread::sleep_for(std::chrono::seconds(close_delay_));
    server_->stop_after_runners(LAST_RESULTS);
    const bool all_stored = stored.get();
    wait_if_interrupted();

    log::OutputLog() << "\n"; // ends the line of dots, one for each result
    if (!server_->all_sent())
        log::ErrorLog(log::ERROR) << "Some nodes have not sent all results. They are lost.";
    ResultNames settled = server_->stored();
    settled.merge(read_skipped(run_dir_, lacking_nodes(expected_, settled)));
    // Their launch may have ended without them.
    if (const std::set<std::string> lacking = lacking_nodes(expected_, settled); !lacking.empty())
        end_runners(lacking);
    const std::string missing = missing_results(expected_, settled);
    if (!missing.empty())
        log::ErrorLog(log::ERROR) << "Results are missing: " << missing;
    return server_->all_sent() && all_stored && missing.empty();
}

bool GorvCollect::loadExtension(const std::string& path) {
    const auto refused = [](const std::string& reason) {
        log::ErrorLog(log::ERROR) << "Collect extension load error: " << reason;
        return false;
    };
    // It stays loaded: objects of it may outlive the run.
    Library library(str::expand_path(path), RTLD_LAZY | RTLD_NODELETE);
    const auto create = library.function<CollectExtension*()>("create");
    const auto destroy = library.function<void(CollectExtension*)>("destroy");
    if (!create || !destroy)
        return refused(library.error());
    try {
        CollectExtension* launcher = create();
        if (!launcher)
            return refused("create() failed.");
        launcher_.reset(launcher, destroy);
        return true;
    } catch (const std::exception& error) {
        return refused(path + ": " + error.what());
    }
}

bool GorvCollect::run(Config& config, std::time_t last_run) {
    debug("Starting pre-check............");
    const bool ready = launcher_->precheck(node_names_);
    wait_if_interrupted();
    if (!ready)
        return false;
    debug("Pre-check completed successfully");

    // The analysis takes the latest results, and the clock may have been set back.
    datastore::DataStoreParseUtility::set_unique_timestamp(
        std::max(std::time(nullptr), last_run + 1));
    const std::vector<Node>& nodes = config.layer_config.nodes;
    const ProviderConfigs& configs = config.common_opts.m_provider_configs;
    compute_missing_node_role(nodes, configs);

    ProviderRuns::Providers providers;
    for (const auto& [name, provider] : std::map(configs.begin(), configs.end()))
        providers.push_back(provider);
    const std::string runner = gorv_run_provider_command(config);
    ProviderRuns runs(config, *launcher_, runner, run_dir_);
    has_runners_ = true;
    if (config.c_opts.run_async) { // which leaves the results on the nodes
        const bool good = runs.execute_provider_list_type(nodes, providers);
        if (!good)
            end_runners(node_names_);
        return good;
    }
    runs.watch = [this](const std::set<std::string>& launched, std::time_t longest) {
        const auto silence = std::chrono::seconds(longest) + PATIENCE;
        return on_silence(
            silence, [this] { return server_->arrivals(); },
            [this, launched, silence] { give_up(launched, silence); });
    };
    const bool good = runs.execute_provider_list_type(nodes, providers);
    expected_ = runs.expected();
    return good && !gave_up_;
}

std::string GorvCollect::gorv_run_provider_command(const Config& config) const {
    std::string command = str::shell_quote(config.layer_config.install_path + installed::RUNNER);
    const auto add = [&](const std::string& option, const std::string& value) {
        if (!value.empty())
            command += option + str::shell_quote(value);
    };
    const auto absolute = [](const std::string& path) {
        return path.empty() ? path : fs::abspath(path);
    };
    add(" -c ", absolute(config_file_));
    add(" -E ", absolute(config.c_opts.env_shared_file));
    add(" -e ", endpoint_);
    if (config.c_opts.run_async)
        command += " -A";
    add(" -p ", config.common_opts.p_configfile);
    for (const auto& [name, level] : log::LOG_LEVEL_MAP)
        if (level == log::LOG_LEVEL)
            command += " -l " + name;
    return command;
}
