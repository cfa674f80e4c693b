#include "findings.h"

#include "model/severity.h"
#include "trindle/log.h"
#include "trindle/strings.h"
#include "wessel/clips.h"

#include <algorithm>
#include <map>
#include <set>

namespace gorv::analysis {

namespace {

using KESTA_2_18::types::variant;

std::string to_text(const DataPt& value) {
    const auto texts = to_texts(value);
    return texts.empty() ? "" : texts.front();
}

// Within 0 and 100.
int to_percentage(const DataPt& value) {
    return int(std::min(100.0, std::max(0.0, to_number(value))));
}

std::vector<variant> to_arguments(const DataPt& list) {
    std::vector<variant> arguments;
    for (const auto& member : list.members)
        if (member->tag == DataPt::Type::TYPE_LONG)
            arguments.emplace_back(member->integer);
        else if (member->tag == DataPt::Type::TYPE_DOUBLE)
            arguments.emplace_back(member->floating);
        else
            arguments.emplace_back(to_text(*member));
    return arguments;
}

// The group's nodes among the hosts; a host may be a list with commas.
std::set<std::string> find_nodes(const std::vector<std::string>& hosts, const Group& group) {
    std::set<std::string> nodes;
    for (const std::string& list : hosts)
        for (const std::string& host : str::split(list, ','))
            nodes.insert(group.host_names.find(str::stripws(host)));
    nodes.erase("");
    return nodes;
}

// Files a finding under its subcluster. Without groups of the user's those are the nodes'
// own, so a finding of several is split.
void add(Findings& findings, const AnalysisOutput& finding, const std::set<std::string>& nodes,
         const Group& group) {
    std::map<std::string, std::vector<std::string>> subclusters;
    for (const std::string& name : nodes) {
        const auto node = group.cluster.find(name);
        subclusters[group.name == DEFAULT_CLUSTER ? get_node(node).subcluster : group.name]
            .push_back(name);
    }
    for (const auto& [subcluster, names] : subclusters) {
        auto& part = findings.emplace_back(std::make_shared<AnalysisOutput>(finding));
        part->subcluster = subcluster;
        part->nodes = names;
    }
}

std::set<std::string> all_nodes(const Group& group) {
    std::set<std::string> names;
    for (const auto& node : group.cluster)
        names.insert(node->name);
    return names;
}

AnalysisOutput provider_failure(const std::string& provider, const std::string& status) {
    AnalysisOutput failure;
    failure.id = ENGINE_GENERATED_SIGN;
    failure.severity = 25;
    failure.confidence = 100;
    failure.message_args = {provider, status};
    return failure;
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

// Their results were lost, or were never collected. No rule would find anything there.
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

bool concerns(const Suppression& suppression, const AnalysisOutput& finding,
              const std::string& node) {
    using postprocessor::find_band;
    const bool names_something = !suppression.id.empty() || !suppression.node.empty();
    return (suppression.id.empty() ||
            str::remove_sub_id(suppression.id) == str::remove_sub_id(finding.id)) &&
           (suppression.node.empty() || suppression.node == node) &&
           ((suppression.severity == 0 && names_something) ||
            find_band(suppression.severity) == find_band(finding.severity)) &&
           (suppression.confidence == 0 || finding.confidence <= suppression.confidence);
}

} // namespace

Findings read_findings(const Environment& environment, const std::string& class_name,
                       const Group& group) {
    Findings findings;
    for (auto& result : read_instances(environment.get(), class_name)) {
        AnalysisOutput finding;
        finding.id = to_text(result["id"]);
        finding.severity = to_percentage(result["severity"]);
        finding.confidence = to_percentage(result["confidence"]);
        for (const auto& row_id : result["row-id"].members)
            finding.row_ids.push_back(int(row_id->integer));
        finding.row_dbs = to_texts(result["row-db"]);
        finding.message_args = to_arguments(result["message-args"]);
        finding.short_message_id = to_text(result["short-message-id"]);
        finding.short_message_args = to_arguments(result["short-message-args"]);
        finding.remedy_id = to_text(result["remedy-id"]);
        finding.remedy_args = to_arguments(result["remedy-args"]);

        const auto hosts = to_texts(result["node_id"]);
        const auto nodes = hosts.empty() ? all_nodes(group) : find_nodes(hosts, group);
        if (nodes.empty())
            log::ErrorLog(log::DEBUG) << finding.id << " is dropped: no node of the group has it";
        add(findings, finding, nodes, group);
    }
    return findings;
}

Findings find_failed_providers(const ProviderConfigs& providers, const Group& group) {
    Findings findings;
    std::set<std::string> silent = providers.empty() ? std::set<std::string>{} : all_nodes(group);
    for (const auto& [provider, rows] : *group.rows) {
        const auto config = providers.find(provider);
        for (const datastore::Row& row : rows) {
            auto nodes = find_nodes(row.node_names, group);
            nodes.insert(row.hostname);
            for (const std::string& node : nodes)
                silent.erase(node);
            if (config == providers.end() ||
                config->second->success_codes.contains(row.exit_status))
                continue;
            AnalysisOutput failure = provider_failure(provider, std::to_string(row.exit_status));
            failure.row_ids = {row.row_id};
            failure.row_dbs = {row.row_db};
            add(findings, failure, nodes, group);
        }
    }
    for (const std::string& node : silent)
        add(findings, provider_failure("all providers", "no result"), {node}, group);
    for (const auto& [name, provider] : providers_of(group))
        for (const std::string& node : nodes_without_result(*provider, group))
            if (!silent.contains(node))
                add(findings, provider_failure(name, "no result"), {node}, group);
    return findings;
}

void suppress(const Findings& findings, const std::vector<Suppression>& suppressions) {
    for (const auto& finding : findings)
        finding->suppressed = std::ranges::all_of(finding->nodes, [&](const std::string& node) {
            return std::ranges::any_of(suppressions, [&](const Suppression& suppression) {
                return concerns(suppression, *finding, node);
            });
        });
}

} // namespace gorv::analysis
