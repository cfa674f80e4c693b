#include "group.h"

#include "trindle/strings.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace gorv::analysis {

namespace {

// The included ones come first: rules of the definition itself may replace theirs.
void add_with_included(const FwdNode& node, std::set<Fwd*>& known,
                       std::vector<std::shared_ptr<Fwd>>& fwds) {
    if (!node.fwd || !known.insert(node.fwd.get()).second)
        return;
    for (const auto& group : node.group_list)
        for (const auto& included : group)
            add_with_included(*included, known, fwds);
    fwds.push_back(node.fwd);
}

std::vector<std::shared_ptr<Fwd>> all_fwds(const ClusterDefinition& definition) {
    std::map<std::string, const FwdNode*> roots; // their set is in the order of their addresses
    for (const auto& root : definition.mappedFwd)
        if (root->fwd)
            roots[root->fwd->full_path] = root.get();
    std::set<Fwd*> known;
    std::vector<std::shared_ptr<Fwd>> fwds;
    for (const auto& [path, root] : roots)
        add_with_included(*root, known, fwds);
    return fwds;
}

std::map<std::string, const provider_config*>
all_providers(const std::vector<std::shared_ptr<Fwd>>& fwds) {
    std::map<std::string, const provider_config*> providers;
    for (const auto& fwd : fwds)
        for (const auto& members : fwd->pgroups)
            for (const auto& provider : members)
                providers[provider->baseinfo.provider_name] = provider.get();
    return providers;
}

Nodes find_members(const ClusterDefinition& definition, const Nodes& all, bool are_members) {
    Nodes nodes;
    for (const auto& node : all)
        if (definition.nodeList.contains(node->name) == are_members)
            nodes.push_back(node);
    return nodes;
}

// What no definition has is wanted by the configuration, for all nodes.
bool is_for_others(const std::string& name, const Group& group, const Config& config) {
    const ProviderConfigs& all = config.common_opts.m_provider_configs;
    const auto provider = all.find(name);
    return provider != all.end() && !provider->second->nb_fwd_list.empty() &&
           !group.providers.contains(name);
}

// Plug-ins get the whole row; the result keeps what is short.
datastore::Row take_row(datastore::Row& row) {
    std::string out = std::exchange(row.stdout, {}), errors = std::exchange(row.stderr, {});
    std::vector<std::string> nodes = std::exchange(row.node_names, {});
    datastore::Row whole = row;
    whole.stdout = std::move(out);
    whole.stderr = std::move(errors);
    whole.node_names = std::move(nodes);
    return whole;
}

} // namespace

bool runs_on(const provider_config& provider, const Node& node) {
    return std::ranges::any_of(node.roles, [&](const std::string& role) {
        return provider.roles_to_run_on.contains(role);
    });
}

Group::Group(const ClusterDefinition& definition, const Nodes& all, std::vector<Result> stored,
             const Config& config)
    : name(definition.subcluster), fwds(all_fwds(definition)), providers(all_providers(fwds)),
      nodes(find_members(definition, all, true)), others(find_members(definition, all, false)),
      cluster({nodes.begin(), nodes.end()}),
      run({nodes.begin(), nodes.end()}, {others.begin(), others.end()}) {
    const auto is_own = [this](const std::string& node) { return is_valid(cluster.find(node)); };
    for (Result& result : stored) {
        // What pairs reach shows together which is slow. And where MPI doesn't run on a node alone,
        // it doesn't across nodes either.
        const bool is_wanted = std::ranges::any_of(result.nodes, is_own) ||
                               result.row.node_names.size() == 2 ||
                               result.row.provider == "quarrant";
        if (!is_wanted || is_for_others(result.row.provider, *this, config))
            continue;
        datastore::Row row = take_row(result.row);
        if (result.failure.empty())
            (*(is_own(row.hostname) ? rows : guest_rows))[row.provider].push_back(std::move(row));
        places_.emplace(std::pair(result.row.row_db, result.row.row_id), results.size());
        results.push_back(std::move(result));
    }
}

bool Group::has_node_for(const provider_config& provider) const {
    const auto is_one = [&](const auto& node) { return runs_on(provider, *node); };
    return provider.roles_to_run_on.empty() || // it has no description
           std::ranges::any_of(nodes, is_one) || std::ranges::any_of(others, is_one);
}

Result* Group::find_result(const std::string& database, std::int64_t row_id) {
    const auto place = places_.find({database, row_id});
    return place == places_.end() ? nullptr : &results[place->second];
}

std::set<std::string> Group::node_names() const {
    std::set<std::string> names;
    for (const auto& node : nodes)
        names.insert(node->name);
    return names;
}

std::set<std::string> Group::find_nodes(const std::vector<std::string>& hosts) const {
    std::set<std::string> names;
    for (const std::string& list : hosts)
        for (const std::string& host : str::split(list, ','))
            names.insert(cluster.name_of(str::stripws(host)));
    names.erase("");
    return names;
}

} // namespace gorv::analysis
