// Which providers run on which nodes, and in how many launches.
#pragma once

#include "collect/collect_extension.h"
#include "collect/result_names.h"
#include "model/config.h"

#include <cstddef>
#include <ctime>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

namespace gorv::collect {

class ProviderRuns {
public:
    using Nodes = std::vector<Node>;
    using Providers = std::vector<std::shared_ptr<provider_config>>;

    // "runner" is the command that runs providers on a node, but for the providers; the
    // node files for them go into the directory. All of it has to outlive this object.
    ProviderRuns(Config& config, CollectExtension& launcher, const std::string& runner,
                 const std::string& directory)
        : config_(config), launcher_(launcher), runner_(runner), directory_(directory) {}

    // Runs every provider over the nodes that have one of its roles: a provider for single
    // nodes on each of them, one for several nodes on groups of them, a subcluster at a time.
    // False when a launch failed; after a failure no further subcluster is begun.
    bool execute_provider_list_type(const Nodes& nodes, const Providers& providers);

    // Asked before each launch, with its nodes and the seconds that its slowest provider may take.
    // The thread that it gives is stopped when the launch has ended.
    std::function<std::jthread(const std::set<std::string>& nodes, std::time_t longest)> watch;

    // What all launches should have given.
    const ResultNames& expected() const { return expected_; }

private:
    bool run_single_node_providers(const Nodes& nodes, const Providers& providers);
    bool run_providers(const Nodes& nodes, const Providers& providers);
    int internal_run_providers(const Nodes& nodes, const provider_config& provider);
    bool launch(const std::string& command, const std::set<std::string>& nodes,
                std::time_t longest);
    std::time_t expect(const std::set<std::string>& nodes, const provider_config& provider,
                       int group_size);

    Config& config_;
    CollectExtension& launcher_;
    const std::string& runner_;
    const std::string& directory_;
    std::size_t all_nodes_ = 0;
    ResultNames expected_;
};

} // namespace gorv::collect

// What a launcher is told besides the command.
std::unordered_map<std::string, std::string> create_extension_map(const gorv::Config& config);

// Logs roles of the user's own that a provider asks for and no node has.
void compute_missing_node_role(const std::vector<gorv::Node>& nodes,
                               const gorv::ProviderConfigs& providers);
