// The provider runner: a collection starts it on every node. It runs the named providers
// one after another, once for each of their option sets, and hands each result on.
#include "collect/result_names.h"
#include "collect/run_provider.h"
#include "collect/server_key.h"
#include "pimmet/command.h"
#include "pimmet/nodelist.h"
#include "pimmet/shared_file.h"
#include "pimmet/xml.h"
#include "preprocessor/collector_settings.h"
#include "preprocessor/provider_options.h"
#include "provider/czmq_ptr.h"
#include "provider/interrupt_thread.h"
#include "run_provider/options.h"
#include "run_provider/server_watch.h"
#include "trindle/hosts.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"

#include <signal.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <iostream>
#include <map>
#include <string_view>

using namespace gorv;
using namespace gorv::collect;

namespace {

// Ends the providers and the run at once: an ordinary exit would wait until all queued results
// are delivered, to a server that may be gone.
void runner_signal_handler(int signal) {
    std::cerr << "\ngorv_run_provider: caught signal. Cleaning up.\n";
    util::cmd::stop_all();
    const pid_t leader = getpgid(getpid());
    kill(leader, SIGTERM);
    _exit(leader == getpid() ? SIGTERM : signal);
}

int failed(const std::string& why, int level = log::ERROR) {
    log::ErrorLog(level) << why;
    return EXIT_FAILURE;
}

// By this file the collection finds the processes that it has to end after Ctrl-C.
void write_pid_file(const std::string& directory) {
    const std::string path = directory + "/pidfile_" + host_name();
    if (!shared_file::write(path, std::to_string(getpgid(getpid())) + "\n"))
        log::ErrorLog(log::DEBUG) << "Error opening pid file " << path << ".";
}

// By name, which is the file's without its ending; of two with the same name the first one runs.
std::map<std::string, provider_info> find_providers(const std::vector<std::string>& files,
                                                    const CollectConfig& config) {
    constexpr std::size_t ENDING = std::string_view(".xml").size();
    std::map<std::string, provider_info> providers;
    for (const std::string& file : files) {
        std::string name = str::basename(file);
        if (name.size() <= ENDING)
            continue;
        name.resize(name.size() - ENDING);
        providers.try_emplace(
            name, provider_info{name, file, config.provider_path, config.provider_aux_path, ""});
    }
    return providers;
}

void log_failure(ProviderStatus status, const provider_info& info) {
    if (status == PROVIDER_OTHER_MACHINE)
        log::ErrorLog(log::INFO) << "The system does not match the architecture required by "
                                 << info.provider_cfg_file;
    else if (status == PROVIDER_BAD_DESCRIPTION)
        log::ErrorLog(log::ERROR) << "Error parsing the XML file";
    else if (status == PROVIDER_BAD_NODES)
        log::ErrorLog(log::ERROR) << "Please check min_nodes, max_nodes and nodefile";
    else
        log::ErrorLog(log::ERROR) << "Some other error running the provider";
}

// All that a runner prints counts towards what its launch may print.
void log_result(const provider_output& result) {
    using provider::get_text;
    const auto beginning = [](const std::string& text) { return text.substr(0, 1000); };
    if (log::LOG_LEVEL < log::DEBUG)
        return;
    const provider::header& header = result.header;
    const std::string fraction = std::to_string(1000000 + header.timestamp.tv_usec).substr(1);
    log::ErrorLog(log::DEBUG) << "Name: " << get_text(header.name)
                              << "\nHostname: " << get_text(header.hostname)
                              << "\nDuration: " << header.duration
                              << "\nTimestamp: " << header.timestamp.tv_sec << "." << fraction
                              << "\nExit status: " << header.ret
                              << "\nEncoding: " << header.encoding << "\nAPI: " << int{header.api}
                              << "\nOptionID: " << get_text(header.OptionID)
                              << "\nversion: " << header.version
                              << "\nUser name: " << get_text(header.username) << "\nstdout ("
                              << header.stdout_size << " bytes): \n"
                              << beginning(result.stdout) << "\nstderr (" << header.stderr_size
                              << " bytes): \n"
                              << beginning(result.stderr) << "\nnodes (" << header.num_nodes
                              << " nodes, " << header.nodes_csv_size
                              << " bytes): " << beginning(result.nodes_csv) << "\n";
}

class Runner {
public:
    Runner(const RunnerOptions& options, const Config& config)
        : options_(options), config_(config) {}

    // Makes sure that results can be handed on.
    int open_channel() {
        if (!options_.async)
            return connect();
        const char* directory = config_.collect_config.provider_async_output_dir;
        if (access(directory, W_OK) == 0)
            return EXIT_SUCCESS;
        return failed(std::string("Unable to access output directory ") + directory +
                      ". This directory needs to be created with global write permissions prior to "
                      "executing gorv-collect in asynchronous mode. Please see the Morcel README "
                      "for more information");
    }

    void run(const provider_info& info) {
        if (access(info.provider_cfg_file.c_str(), R_OK) != 0) {
            failed("Could not open '" + info.provider_cfg_file + "'. Skipping...");
            return;
        }
        for (const auto& options : option_sets(config_, info.provider_name))
            run(info, options);
    }

private:
    int connect() {
        socket_.reset(zsock_new(ZMQ_PUSH));
        if (options_.endpoint.empty())
            return failed("The accumulate server endpoint is unknown.");
        log::ErrorLog(log::DEBUG) << "Data will be sent to " << options_.endpoint;
        if (socket_ && !protect_sender(socket_.get(), str::dirname(options_.config_file)))
            return EXIT_FAILURE;
        if (socket_)
            watch_.start(socket_.get(), options_.endpoint);
        if (!socket_ || zsock_connect(socket_.get(), "%s", options_.endpoint.c_str()) != 0) {
            const int error = errno;
            return failed("Unable to connect to the accumulate server (" + std::to_string(error) +
                              "): " + zmq_strerror(error),
                          log::WARNING);
        }
        return EXIT_SUCCESS;
    }

    void run(const provider_info& info, const preproc::ProcessedProviderAttributes& options) {
        provider_output result;
        result.update_nodename(options_.node_name);
        result.update_hostname();
        result.update_username();
        const auto start = std::chrono::steady_clock::now();
        const ProviderStatus status =
            wrap_provider(info.provider_cfg_file, config_, options_.nodefile, result,
                          options.env_string, info, options);
        wait_if_interrupted();
        if (status == PROVIDER_OTHER_MACHINE)
            note_skipped(str::dirname(options_.config_file), result.node(), info.provider_name);
        if (status != PROVIDER_DONE)
            return log_failure(status, info);
        const std::chrono::duration<double> duration = std::chrono::steady_clock::now() - start;
        provider::set_text(result.header.OptionID, options.id);
        log::ErrorLog(log::DEBUG) << "provider execution time = " << duration.count() << " seconds";
        log_result(result);
        if (!(options_.async ? save(info, result) : result.send(socket_.get())))
            failed("Error accumulating provider output.");
    }

    bool save(const provider_info& info, const provider_output& result) const {
        std::string path = std::string(config_.collect_config.provider_async_output_dir) +
                           "/GORV_" + str::upper(info.provider_name) + "_" + host_name() + "_" +
                           std::to_string(std::time(nullptr)) + "__XXXXXX";
        return result.save(path);
    }

    const RunnerOptions& options_;
    const Config& config_;
    ServerWatch watch_; // outlives the socket, which may still have results to deliver
    czmq::Socket socket_;
};

} // namespace

int main(int argc, char** argv) {
    on_interrupt(runner_signal_handler);
    // After Ctrl-C nobody may read any more what we say. Providers don't inherit a handler.
    signal(SIGPIPE, [](int) {});
    signal(SIGXFSZ, [](int) {}); // writing fails as on a full disk
    const std::string install_root = node::get_default_path();
    log::LOG_OUTPUT = 0;
    log::LOG_LEVEL = log::WARNING;

    RunnerOptions options;
    options.config_file = install_root + installed::CONFIGURATION;
    apply_collect_linger(options);
    apply_node_name(options);
    if (!read_runner_options(options, argc, argv, install_root))
        return EXIT_FAILURE;
    const std::string run_dir = str::dirname(options.config_file);
    write_pid_file(run_dir);
    setenv(RUN_DIR_VARIABLE.c_str(), run_dir.c_str(), 1);

    Config config;
    config.layer_config.install_path = install_root;
    config.c_opts.env_shared_file = options.env_file;
    const char* schema = std::getenv("GORV_CONFIG_XSD");
    config.common_opts.configxsd = schema ? schema : install_root + installed::CONFIGURATION_SCHEMA;
    if (const int error = preproc::read_config(config, options.config_file))
        return error;
    if (!preproc::set_default_provider_paths(config.collect_config, install_root)) {
        std::cout << "The binary is located in a directory that is too deep for this tool to "
                     "function properly\n";
        return EXIT_FAILURE;
    }
    if (const std::string& path = options.provider_option_file; !path.empty()) {
        const xml::File file(path, install_root + installed::PROVIDER_OPTIONS_SCHEMA);
        if (!file)
            return failed("Failed to open and validate xml " + path);
        preproc::update_provider_options(config, file.document());
    }

    const auto providers = find_providers(options.provider_files, config.collect_config);
    if (providers.empty()) {
        failed("Please specify atleast one provider file using the -f command-line option.");
        print_runner_usage(argv[0], install_root);
        return EXIT_FAILURE;
    }
    zsys_set_linger(static_cast<std::size_t>(options.linger));
    Runner runner(options, config);
    if (const int error = runner.open_channel())
        return error;
    for (const auto& [name, info] : providers)
        runner.run(info);
    return EXIT_SUCCESS;
}
