#include "run_provider/options.h"

#include "model/installation.h"
#include "trindle/log.h"

#include <unistd.h>

#include <cstdlib>
#include <iostream>

using namespace gorv;

void apply_collect_linger(RunnerOptions& options) {
    const char* text = std::getenv("GORV_COLLECT_LINGER");
    if (!text)
        return;
    const auto linger = static_cast<std::int32_t>(std::atol(text));
    if (linger < -1)
        log::ErrorLog(log::WARNING) << "Invalid value of GORV_COLLECT_LINGER: " << linger;
    else
        options.linger = linger;
    log::ErrorLog(log::DEBUG) << "GORV_COLLECT_LINGER = " << options.linger;
}

void apply_node_name(RunnerOptions& options) {
    if (const char* name = std::getenv("GORV_NODE"))
        options.node_name = name;
}

bool read_runner_options(RunnerOptions& options, int argc, char** argv,
                         const std::string& install_root) {
    for (int option; (option = getopt(argc, argv, "Ac:e:E:f:hl:n:p:H:")) != -1;)
        switch (option) {
        case 'A':
            options.async = true;
            break;
        case 'c':
            options.config_file = optarg;
            break;
        case 'e':
            options.endpoint = optarg;
            break;
        case 'E':
            options.env_file = optarg;
            break;
        case 'f':
            options.provider_files.emplace_back(optarg);
            break;
        case 'h':
            print_runner_usage(argv[0], install_root);
            return false;
        case 'l': {
            // An unknown name silences the run.
            const auto level = log::LOG_LEVEL_MAP.find(optarg);
            log::LOG_LEVEL = level == log::LOG_LEVEL_MAP.end() ? 0 : level->second;
            break;
        }
        case 'n':
            options.nodefile = optarg;
            break;
        case 'p':
            options.provider_option_file = optarg;
            break;
        case 'H':
            options.node_name = optarg;
            break;
        }
    return true;
}

void print_runner_usage(const std::string& program, const std::string& install_root) {
    std::cout << "Usage: " << program << " [options]\n"
              << "Options:\n"
                 "  -A\n"
                 "     Store output locally for asynchronous accumulation by Morcel\n"
                 "  -c file\n"
                 "     Configuration file [default = "
              << install_root << gorv::installed::CONFIGURATION << "]\n"
              << "  -f file\n"
                 "     Path to data provider configuration file. May be specified multiple times.\n"
                 "  -l value\n"
                 "     Select the output level. Recognized values are (in increasing order of "
                 "verbosity): alert, critical, error, warning, notice, info, debug "
                 "[default = warning]\n"
                 "  -n file\n"
                 "     Nodefile to use with cluster data providers\n"
                 "\n"
                 "At least the -f option must be specified.\n"
                 "  --provider-config-file / -p\n"
                 "     Provider config file to use with data providers.\n";
}
