#include "failed_checks.h"

#include "blind_rows.h"
#include "stored_rows.h"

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

std::set<std::string> entry_of(const std::map<std::string, std::set<std::string>>& sets,
                               const std::string& key) {
    const auto found = sets.find(key);
    return found == sets.end() ? std::set<std::string>() : found->second;
}

// Whether each node begins a run across all, which tells what that node can do. What a pair
// reaches tells of both.
bool is_started_by_each_node(const provider_config& provider) {
    return provider.max_nodes > 2 && provider.number_permutations == 0 &&
           (provider.nodelist_method == ROTATE_RIGHT || provider.nodelist_method == ROTATE_LEFT);
}

bool runs_on_machine(const provider_config& provider, const Node& node) {
    return provider.target_arch == ARCH_ANY || node.architecture == "x86_64";
}

using Nodes = std::vector<const Node*>;

// The nodes that a collection gives a provider, by subcluster: those of its roles, where they are
// enough for a run.
std::map<std::string, Nodes> nodes_for(const provider_config& provider, const Group& group) {
    std::map<std::string, Nodes> subclusters;
    for (const auto& node : group.nodes)
        if (runs_on(provider, *node))
            subclusters[node->subcluster].push_back(node.get());
    std::erase_if(subclusters,
                  [&](const auto& entry) { return entry.second.size() < provider.min_nodes; });
    return subclusters;
}

// Their results were lost, or were never collected. Which nodes take part in a run across several
// isn't certain, so one result will do for a subcluster, unless each node begins one.
std::set<std::string> nodes_without_result(const provider_config& provider, const Group& group) {
    const std::string& name = provider.baseinfo.provider_name;
    const bool each_has_one = provider.min_nodes < 2 || is_started_by_each_node(provider);
    std::set<std::string> present;
    if (is_started_by_each_node(provider))
        for (const datastore::Row& row : group.rows_of(name))
            present.insert(row.hostname);
    else
        present = entry_of(group.members, name);
    const auto has_result = [&](const Node* node) { return present.contains(node->name); };
    std::set<std::string> names;
    for (const auto& [subcluster, nodes] : nodes_for(provider, group))
        if (each_has_one || std::ranges::none_of(nodes, has_result))
            for (const Node* node : nodes)
                if (!has_result(node) && runs_on_machine(provider, *node))
                    names.insert(node->name);
    return names;
}

// The nodes without any result, but for those that every provider passes over on purpose. A group
// may have nothing to judge, where others have all that its definition includes.
std::set<std::string> silent_nodes(const Group& group) {
    std::set<std::string> names;
    if (group.providers.empty() && std::ranges::any_of(group.fwds, [](const auto& fwd) {
            return !fwd->AnalyzerExtension.empty();
        }))
        names = group.node_names();
    for (const auto& [name, provider] : group.providers)
        for (const auto& [subcluster, nodes] : nodes_for(*provider, group))
            for (const Node* node : nodes)
                names.insert(node->name);
    for (const auto& [provider, nodes] : group.members)
        std::erase_if(names, [&](const std::string& name) { return nodes.contains(name); });
    return names;
}

} // namespace

FailedChecks::FailedChecks(const Group& group, const CommonOptions& options)
    : group_(group), options_(options) {
    if (options.m_provider_configs.empty())
        return;
    add_rows();
    add_missing_results();
}

// Results of providers that aren't part of this run don't count.
void FailedChecks::add_rows() {
    const auto blind = find_blind_rows(group_);
    for (const auto& data : {group_.rows, group_.guest_rows})
        for (const auto& [provider, rows] : *data) {
            if (!options_.m_provider_configs.contains(provider))
                continue;
            for (const datastore::Row& row : rows)
                if (has_failed(row))
                    add_row(row, "exit status: " + std::to_string(row.exit_status));
                else if (blind.contains(&row))
                    add_row(row, blind.at(&row));
                else
                    known_nodes_.merge(nodes_of(row));
        }
}

// Whether half of a definition's providers or more say nothing of a node, as they run across
// several and never did with that one, or failed, and can't run again. One that groups the nodes
// only once may leave an odd one out.
bool FailedChecks::is_alone(const Node& node, const Fwd& fwd) const {
    const std::set<std::string> unknown = unknown_on(node.name);
    const auto is_mate = [&](const auto& other) { return other->subcluster == node.subcluster; };
    const auto fits_one_run = [&](const provider_config& provider) {
        return std::ranges::count_if(group_.nodes, is_mate) +
                   std::ranges::count_if(group_.others, is_mate) <=
               provider.max_nodes;
    };
    std::size_t all = 0, without = 0;
    for (const auto& providers : fwd.pgroups)
        for (const auto& provider : providers) {
            const std::string& name = provider->baseinfo.provider_name;
            if (!runs_on(*provider, node) || !runs_on_machine(*provider, node))
                continue;
            ++all;
            if (provider->min_nodes < 2)
                continue;
            const auto members = group_.members.find(name);
            const bool has_run =
                members != group_.members.end() && members->second.contains(node.name);
            without += unknown.contains(name) ? !can_run(*provider)
                                              : !has_run && (provider->number_permutations != 1 ||
                                                             fits_one_run(*provider));
        }
    return without > 0 && 2 * without >= all;
}

// Whether the nodes are enough to collect again.
bool FailedChecks::can_run(const provider_config& provider) const {
    return provider.min_nodes <= group_.nodes.size() + group_.others.size();
}

void FailedChecks::add_missing_results() {
    const std::set<std::string> silent = silent_nodes(group_);
    for (const std::string& node : silent)
        add_finding(signs_,
                    failure("all providers", "no result", "collect", all_definitions(group_)),
                    {node}, group_);

    const auto is_for_some = [&](const auto& entry) { return group_.has_node_for(*entry.second); };
    if (!group_.providers.empty() && std::ranges::none_of(group_.providers, is_for_some))
        add_finding(
            signs_,
            failure("all providers", "they are for other roles", "roles", all_definitions(group_)),
            group_.node_names(), group_);

    for (const auto& [name, provider] : group_.providers) {
        const Paths paths = definitions_with_provider(group_, name);
        if (!options_.m_provider_configs.contains(name)) {
            add_finding(signs_, failure(name, "its description can't be read", "install", paths),
                        group_.node_names(), group_);
            for (const auto& node : group_.nodes)
                unknown_[node->name].insert(name);
            for (const datastore::Row& row : group_.rows_of(name))
                if (row.exit_status != 0) // only the description could say that this is success
                    rows_.push_back(&row);
            continue;
        }
        for (const std::string& node : nodes_without_result(*provider, group_)) {
            unknown_[node].insert(name);
            if (!silent.contains(node))
                add_finding(signs_, failure(name, "no result", "collect", paths), {node}, group_);
        }
    }

    for (const auto& fwd : group_.fwds) {
        std::set<std::string> lone;
        for (const auto& node : group_.nodes)
            if (!silent.contains(node->name) && is_alone(*node, *fwd))
                lone.insert(node->name);
        add_finding(signs_,
                    failure("most of " + fwd->name, "no run with other nodes", "together",
                            {fwd->full_path}),
                    lone, group_);
    }
}

std::set<std::string> FailedChecks::unknown_on(const std::string& node) const {
    return entry_of(unknown_, node);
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

void FailedChecks::add_expected_values(const std::string& reason) {
    add_finding(signs_, failure("the expected values", reason, "expected", all_definitions(group_)),
                group_.node_names(), group_);
}

void FailedChecks::add_row(const datastore::Row& row, const std::string& reason) {
    AnalysisOutput sign =
        failure(row.provider, reason, "look", definitions_with_provider(group_, row.provider));
    sign.row_ids = {row.row_id};
    sign.row_dbs = {row.row_db};
    if (const auto file = files_.find(row.row_db); file != files_.end())
        sign.remedy_args = {file->second, std::to_string(row.row_id), row.hostname};
    else
        sign.remedy_id.clear();
    const std::set<std::string> nodes = nodes_of(row);
    const auto provider = group_.providers.find(row.provider);
    if (provider == group_.providers.end() || can_run(*provider->second))
        add_finding(signs_, sign, nodes, group_);
    for (const std::string& node : nodes)
        unknown_[node].insert(row.provider);
    rows_.push_back(&row);
}

bool FailedChecks::has_failed(const datastore::Row& row) const {
    const auto found = options_.m_provider_configs.find(row.provider);
    return found != options_.m_provider_configs.end() &&
           !found->second->success_codes.contains(row.exit_status);
}

std::set<std::string> FailedChecks::nodes_of(const datastore::Row& row) const {
    std::set<std::string> nodes = group_.nodes_of(row);
    const auto found = options_.m_provider_configs.find(row.provider);
    if (found != options_.m_provider_configs.end() &&
        (is_started_by_each_node(*found->second) ||
         (found->second->max_nodes == 2 && lacks_program(row))))
        std::erase_if(nodes, [&](const std::string& node) { return node != row.hostname; });
    return nodes;
}

} // namespace gorv::analysis
