#include "failed_checks.h"

#include "keeve/datastore.h"
#include "trindle/strings.h"

#include <algorithm>
#include <map>
#include <vector>

namespace gorv::analysis {

namespace {

using Paths = std::vector<std::string>;

// The group's definitions of which the condition holds.
template <class Condition>
Paths definitions(const Group& group, Condition holds) {
    Paths paths;
    for (const auto& fwd : group.fwds)
        if (holds(*fwd))
            paths.push_back(fwd->full_path);
    return paths;
}

Paths all_definitions(const Group& group) {
    return definitions(group, [](const Fwd&) { return true; });
}

Paths definitions_with_provider(const Group& group, const std::string& name) {
    return definitions(group, [&](const Fwd& fwd) {
        return std::ranges::any_of(fwd.pgroups, [&](const auto& members) {
            return std::ranges::any_of(members, [&](const auto& provider) {
                return provider->baseinfo.provider_name == name;
            });
        });
    });
}

AnalysisOutput failure(const std::string& what, const std::string& reason,
                       const std::string& remedy, const Paths& fwd_paths) {
    AnalysisOutput sign;
    sign.id = ENGINE_GENERATED_SIGN;
    sign.severity = 25;
    sign.confidence = 100;
    sign.message_args = {what, reason};
    sign.remedy_id = ENGINE_GENERATED_SIGN + "-" + remedy;
    sign.fwd_paths = fwd_paths;
    return sign;
}

std::map<std::string, const provider_config*> providers_of(const Group& group) {
    std::map<std::string, const provider_config*> providers;
    for (const auto& fwd : group.fwds)
        for (const auto& members : fwd->pgroups)
            for (const auto& provider : members)
                providers[provider->baseinfo.provider_name] = provider.get();
    return providers;
}

// Whether a collection would give a result of the node's own. Which nodes take part in a run
// across several isn't certain.
bool runs_on(const provider_config& provider, const Node& node) {
    const auto is_wanted = [&](const std::string& role) {
        return provider.roles_to_run_on.contains(role);
    };
    return provider.min_nodes < 2 && std::ranges::any_of(node.roles, is_wanted) &&
           (provider.target_arch == ARCH_ANY || node.architecture == "x86_64");
}

// Their results were lost, or were never collected.
std::set<std::string> nodes_without_result(const provider_config& provider, const Group& group) {
    std::set<std::string> nodes;
    for (const auto& node : group.nodes)
        if (runs_on(provider, *node))
            nodes.insert(node->name);
    if (const auto found = group.rows->find(provider.baseinfo.provider_name);
        found != group.rows->end())
        for (const datastore::Row& row : found->second)
            nodes.erase(row.hostname);
    return nodes;
}

std::set<std::string> nodes_of(const datastore::Row& row, const Group& group) {
    std::set<std::string> nodes = group.find_nodes(row.node_names);
    nodes.insert(row.hostname);
    return nodes;
}

// Empty for a datastore that isn't a file.
std::string database_file(const std::string& instance_name) {
    std::string file;
    bool read_only = false;
    for (const auto& [config, extension] : datastore::DataStoreParseUtility::get_datastore_vector())
        if (config.instance_name == instance_name && config.type == datastore::DatabaseType::SQLITE)
            parse_sqlite_params(config.source_parameters, file, read_only);
    return file;
}

} // namespace

FailedChecks::FailedChecks(const Group& group, const CommonOptions& options)
    : group_(group), options_(options) {
    if (!options.m_provider_configs.empty())
        add_providers();
}

void FailedChecks::add_providers() {
    const ProviderConfigs& described = options_.m_provider_configs;
    std::set<std::string> silent = group_.node_names();
    for (const auto& [provider, rows] : *group_.rows)
        for (const datastore::Row& row : rows) {
            std::set<std::string> nodes = nodes_of(row, group_);
            for (const std::string& node : nodes)
                silent.erase(node);
            if (has_failed(row))
                add_row(row, "exit status: " + std::to_string(row.exit_status));
            else if (described.contains(provider))
                known_nodes_.merge(nodes);
        }
    for (const std::string& node : silent)
        add_finding(signs_,
                    failure("all providers", "no result", "collect", all_definitions(group_)),
                    {node}, group_);

    for (const auto& [name, provider] : providers_of(group_)) {
        const Paths paths = definitions_with_provider(group_, name);
        if (!described.contains(name))
            add_finding(signs_, failure(name, "its description can't be read", "install", paths),
                        group_.node_names(), group_);
        else
            for (const std::string& node : nodes_without_result(*provider, group_))
                if (!silent.contains(node))
                    add_finding(signs_, failure(name, "no result", "collect", paths), {node},
                                group_);
    }
}

void FailedChecks::add_plugin(const std::string& name, const std::string& reason) {
    const Paths paths = definitions(group_, [&](const Fwd& fwd) {
        return std::ranges::count(fwd.AnalyzerExtension, name,
                                  &AnalyzerExtensionType::analyzer_extension) > 0;
    });
    add_finding(signs_, failure("the plug-in " + name, reason, "install", paths),
                group_.node_names(), group_);
}

void FailedChecks::add_unreadable(const datastore::Row& row, const std::string& reason) {
    if (!has_failed(row)) // that is the reason then
        add_row(row, reason);
}

void FailedChecks::add_rules(const std::string& reason) {
    add_finding(signs_, failure("the rules", reason, "rules", all_definitions(group_)),
                group_.node_names(), group_);
}

void FailedChecks::add_row(const datastore::Row& row, const std::string& reason) {
    AnalysisOutput sign =
        failure(row.provider, reason, "look", definitions_with_provider(group_, row.provider));
    sign.row_ids = {row.row_id};
    sign.row_dbs = {row.row_db};
    if (const std::string file = database_file(row.row_db); !file.empty())
        sign.remedy_args = {str::shell_quote(file), std::to_string(row.row_id), row.hostname};
    else
        sign.remedy_id.clear();
    add_finding(signs_, sign, nodes_of(row, group_), group_);
}

// Results of providers that aren't part of this run don't count.
bool FailedChecks::has_failed(const datastore::Row& row) const {
    const auto found = options_.m_provider_configs.find(row.provider);
    return found != options_.m_provider_configs.end() &&
           !found->second->success_codes.contains(row.exit_status);
}

} // namespace gorv::analysis
