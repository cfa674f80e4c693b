#include "provider_runs.h"

#include "collect/run_provider.h"
#include "node_lists.h"
#include "pimmet/engine_helper.h"
#include "pimmet/nodelist.h"
#include "provider/interrupt_thread.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <map>

using namespace gorv;

namespace gorv::collect {

namespace {

ProviderRuns::Nodes nodes_for(const provider_config& provider, const ProviderRuns::Nodes& nodes) {
    ProviderRuns::Nodes fitting;
    std::ranges::copy_if(nodes, std::back_inserter(fitting), [&](const Node& node) {
        return std::ranges::any_of(node.roles, [&](const std::string& role) {
            return provider.roles_to_run_on.contains(role);
        });
    });
    return fitting;
}

std::string provider_option(const provider_config& provider) {
    return " -f " + str::shell_quote(provider.baseinfo.provider_cfg_file);
}

} // namespace

bool ProviderRuns::execute_provider_list_type(const Nodes& nodes, const Providers& providers) {
    Providers single_node_providers, cluster_providers;
    for (const auto& provider : providers)
        (provider->min_nodes < 2 ? single_node_providers : cluster_providers).push_back(provider);
    all_nodes_ = nodes.size();

    bool good = run_single_node_providers(nodes, single_node_providers);
    bool left_out = false;
    std::map<std::string, Nodes> subclusters;
    for (const Node& node : nodes)
        subclusters[node.subcluster].push_back(node);
    for (const auto& [name, members] : subclusters) {
        log::ErrorLog(log::DEBUG) << "Running cluster providers across subcluster " << name;
        left_out = left_out || !good;
        good = good && run_providers(members, cluster_providers);
    }
    if (left_out && !cluster_providers.empty())
        log::ErrorLog(log::ERROR)
            << "After this failure no more data providers are run across nodes.";
    return good;
}

// One launch runs all providers that ask for the same roles.
bool ProviderRuns::run_single_node_providers(const Nodes& nodes, const Providers& providers) {
    // By the last of their roles, so that those for all nodes come last.
    std::map<std::vector<std::string>, Providers> launches;
    for (const auto& provider : providers) {
        const std::set<std::string>& roles = provider->roles_to_run_on;
        launches[{roles.rbegin(), roles.rend()}].push_back(provider);
    }
    bool good = true;
    for (const auto& [roles, members] : launches) {
        std::set<std::string> names;
        for (const Node& node : nodes_for(*members.front(), nodes))
            names.insert(node.name);
        if (names.empty())
            continue;
        std::string command = runner_;
        std::time_t longest = 0;
        for (const auto& provider : members) {
            command += provider_option(*provider);
            longest = std::max(longest, expect(names, *provider, 1));
        }
        good &= launch(command, names, longest);
    }
    return good;
}

bool ProviderRuns::run_providers(const Nodes& nodes, const Providers& providers) {
    int failures = 0;
    for (const auto& provider : providers)
        failures += internal_run_providers(nodes_for(*provider, nodes), *provider);
    return failures == 0;
}

// Returns how many launches failed. A provider that lacks nodes is left out, which is none.
int ProviderRuns::internal_run_providers(const Nodes& nodes, const provider_config& provider) {
    const std::string& name = provider.baseinfo.provider_name;
    if (nodes.size() < provider.min_nodes) {
        log::ErrorLog(log::ERROR) << "Data provider '" << name << "' requires at least "
                                  << provider.min_nodes << " node(s), but only " << nodes.size()
                                  << " valid node(s) are available within subcluster '"
                                  << (nodes.empty() ? "" : nodes.front().subcluster)
                                  << "' in the nodefile";
        return 0;
    }
    const CollectOptions& options = config_.c_opts;
    const int requested = options.override_cluster_permutations
                              ? options.cluster_permutations
                              : static_cast<int>(provider.number_permutations);
    const std::vector<int> sizes =
        partition(static_cast<int>(nodes.size()), provider.max_nodes, provider.min_nodes);
    // The launcher's text stands for the name that create_nodefile gives to a group's file.
    const std::string command =
        runner_ + provider_option(provider) + " -n " +
        str::shell_quote(directory_ + "/nodefile." + name + "." + std::to_string(getpid()) + ".") +
        launcher_.nodefile_suffix();

    std::vector<const Node*> members;
    for (const Node& node : nodes)
        members.push_back(&node);
    int failures = 0;
    for (const auto& list :
         generate_permutations(members, provider.nodelist_method,
                               get_permutations(provider, nodes.size(), requested, all_nodes_))) {
        Nodes arranged;
        for (const Node* node : list)
            arranged.push_back(*node);
        std::set<std::string> leaders;
        std::vector<std::string> node_files;
        std::size_t first = 0;
        for (const int size : sizes) {
            node_files.push_back(util::EngineHelper::create_nodefile(directory_, arranged, first,
                                                                     first + size, name));
            leaders.insert(arranged[first].name);
            first += size;
        }
        failures += !launch(command, leaders, expect(leaders, provider, std::ranges::max(sizes)));
        for (const std::string& file : node_files)
            if (std::remove(file.c_str()) != 0)
                log::ErrorLog(log::WARNING)
                    << str::errno_text("Unable to delete temporary nodefile");
    }
    return failures;
}

// Notes the results that each of the nodes is to send. Returns the longest time that one may take.
std::time_t ProviderRuns::expect(const std::set<std::string>& nodes,
                                 const provider_config& provider, int group_size) {
    const std::string& name = provider.baseinfo.provider_name;
    std::time_t longest = 0;
    for (const auto& options : option_sets(config_, name)) {
        longest = std::max(longest, provider_timeout(provider, options, group_size));
        for (const std::string& node : nodes)
            expected_.insert(result_name(node, name));
    }
    return longest;
}

bool ProviderRuns::launch(const std::string& command, const std::set<std::string>& nodes,
                          std::time_t longest) {
    const std::jthread watching = watch ? watch(nodes, longest) : std::jthread();
    const bool good =
        launcher_.launch(command, nodes, config_.collect_config.gorv_collection_timeout,
                         create_extension_map(config_));
    wait_if_interrupted();
    log::ErrorLog(log::DEBUG) << launcher_.last_launch_text();
    // The runners log by this process's own threshold: what they say is for the user.
    if (const std::string& detail = launcher_.last_launch_detail(); !detail.empty())
        log::ErrorLog(log::ERROR) << detail;
    return good;
}

} // namespace gorv::collect

std::unordered_map<std::string, std::string> create_extension_map(const Config& config) {
    std::unordered_map<std::string, std::string> map = {{"", ""}};
    if (!config.c_opts.env_shared_file.empty())
        map["ENV_PROP"] = config.c_opts.env_shared_file;
    return map;
}

void compute_missing_node_role(const std::vector<Node>& nodes, const ProviderConfigs& providers) {
    std::set<std::string> roles;
    for (const Node& node : nodes)
        roles.insert(node.roles.begin(), node.roles.end());
    for (const auto& [name, provider] : providers) {
        std::vector<std::string> missing;
        for (const std::string& role : provider->roles_to_run_on)
            if (!roles.contains(role) && !node::role_str_map.contains(role))
                missing.push_back(role);
        if (!missing.empty())
            log::ErrorLog(log::DEBUG)
                << "The following node roles, specified in the provider '" << name
                << "', were not specified in the role list for any supplied nodes for this run: "
                << str::vect_to_str(missing, ",");
    }
}
