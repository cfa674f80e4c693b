// What the provider runner is asked to do.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct RunnerOptions {
    std::string config_file; // its folder also takes the pid file
    std::string endpoint;    // of the accumulate server
    std::string env_file;
    std::string node_name; // under which the collection knows this node
    std::vector<std::string> provider_files;
    std::string provider_option_file;
    std::string nodefile;
    // Milliseconds for results still on their way at the end; -1: no limit.
    std::int32_t linger = -1;
    bool async = false; // results stay in files on this node
};

// Takes the linger time from GORV_COLLECT_LINGER.
void apply_collect_linger(RunnerOptions& options);

// Takes the node's name from GORV_NODE, which the launcher sets.
void apply_node_name(RunnerOptions& options);

// Also sets the log level. False when all that is wanted is the usage, which is printed.
bool read_runner_options(RunnerOptions& options, int argc, char** argv,
                         const std::string& install_root);

void print_runner_usage(const std::string& program, const std::string& install_root);
