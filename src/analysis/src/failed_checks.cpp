#include "failed_checks.h"

#include "trindle/strings.h"

#include <algorithm>
#include <utility>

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

Paths definitions_with(const std::vector<std::string>& providers, const Group& group) {
    return definitions(group, [&](const Fwd& fwd) {
        return std::ranges::any_of(fwd.pgroups, [&](const auto& members) {
            return std::ranges::any_of(members, [&](const auto& provider) {
                return str::in_vect(providers, provider->baseinfo.provider_name);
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

bool is_for(const provider_config& provider, const Node& node) {
    return runs_on(provider, node) &&
           (provider.target_arch == ARCH_ANY || node.architecture == "x86_64");
}

} // namespace

FailedChecks::FailedChecks(const Group& group, const CommonOptions& options) : group_(group) {
    for (const Result& result : group.results)
        if (result.failure.empty())
            known_nodes_.insert(result.nodes.begin(), result.nodes.end());
        else
            add_result(result, result.failure);
    if (!options.m_provider_configs.empty())
        add_missing_results(options);
}

void FailedChecks::add_missing_results(const CommonOptions& options) {
    std::map<std::string, std::set<std::string>> told; // nodes, by provider
    std::set<std::string> silent = group_.node_names();
    for (const Result& result : group_.results) {
        told[result.row.provider].insert(result.nodes.begin(), result.nodes.end());
        for (const std::string& node : result.nodes)
            silent.erase(node);
    }

    const auto is_for_some = [&](const auto& entry) { return group_.has_node_for(*entry.second); };
    if (!group_.providers.empty() && std::ranges::none_of(group_.providers, is_for_some)) {
        add(failure("all providers", "they are for other roles", "roles", all_definitions(group_)),
            group_.node_names());
        return;
    }
    // A group may have nothing to judge, where others have all that its definition includes.
    const bool has_plugins = std::ranges::any_of(
        group_.fwds, [](const auto& fwd) { return !fwd->AnalyzerExtension.empty(); });
    std::set<std::string> without_any;
    // What several providers lack on the same nodes is one sign.
    std::map<std::pair<std::set<std::string>, bool>, std::vector<std::string>> missing;
    for (const auto& [name, provider] : group_.providers) {
        const bool is_described = options.m_provider_configs.contains(name);
        std::set<std::string> nodes;
        for (const auto& node : group_.nodes)
            if (!is_described || (is_for(*provider, *node) && !told[name].contains(node->name)))
                (silent.contains(node->name) ? without_any : nodes).insert(node->name);
        if (!is_described)
            add(failure(name, "its description can't be read", "install",
                        definitions_with({name}, group_)),
                group_.node_names());
        else if (!nodes.empty())
            missing[{nodes, provider->min_nodes > 1}].push_back(name);
    }
    add(failure("all providers", "no result", "collect", all_definitions(group_)),
        group_.providers.empty() && has_plugins ? silent : without_any);
    for (const auto& [where, providers] : missing) {
        const auto& [nodes, are_across_nodes] = where;
        add(failure(str::vect_to_str(providers, ", "),
                    are_across_nodes ? "no run with other nodes that counts" : "no result",
                    are_across_nodes ? "together" : "collect", definitions_with(providers, group_)),
            nodes);
    }
}

void FailedChecks::add(const AnalysisOutput& sign, const std::set<std::string>& nodes) {
    for (const std::string& node : group_.find_nodes({nodes.begin(), nodes.end()}))
        add_finding(signs_, sign, {node}, group_);
}

void FailedChecks::add_result(const Result& result, const std::string& reason) {
    const datastore::Row& row = result.row;
    AnalysisOutput sign =
        failure(row.provider, reason, "look", definitions_with({row.provider}, group_));
    sign.row_ids = {row.row_id};
    sign.row_dbs = {row.row_db};
    if (const auto file = files_.find(row.row_db); file != files_.end())
        sign.remedy_args = {file->second, std::to_string(row.row_id), row.hostname};
    else
        sign.remedy_id.clear();
    add(sign, result.nodes);
}

void FailedChecks::add_plugin(const std::string& name, const std::string& reason) {
    const Paths paths = definitions(group_, [&](const Fwd& fwd) {
        return std::ranges::count(fwd.AnalyzerExtension, name,
                                  &AnalyzerExtensionType::analyzer_extension) > 0;
    });
    add(failure("the plug-in " + name, reason, "install", paths), group_.node_names());
}

void FailedChecks::add_rule(const std::string& name, const std::string& class_name) {
    const Paths paths = definitions(group_, [&](const Fwd& fwd) {
        return std::ranges::any_of(fwd.rule_list,
                                   [&](const Rule& rule) { return rule.name == name; });
    });
    add(failure("the rule " + name, "no plug-in tells of " + class_name, "facts", paths),
        group_.node_names());
}

void FailedChecks::add_rules(const std::string& reason) {
    add(failure("the rules", reason, "rules", all_definitions(group_)), group_.node_names());
}

void FailedChecks::add_expected_values(const std::string& reason) {
    add(failure("the expected values", reason, "expected", all_definitions(group_)),
        group_.node_names());
}

} // namespace gorv::analysis
