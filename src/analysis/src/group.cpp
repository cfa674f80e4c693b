#include "group.h"

#include "model/constants.h"
#include "stored_rows.h"
#include "trindle/strings.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>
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

template <class Nodes>
std::vector<std::shared_ptr<Node>> copy_nodes(const Nodes& originals) {
    std::vector<std::shared_ptr<Node>> nodes;
    for (const auto& node : originals)
        nodes.push_back(std::make_shared<Node>(*node));
    return nodes;
}

// What isn't known of a node is no difference: it takes what all others have.
void complete_architectures(const std::unordered_map<std::string, Node*>& nodes) {
    std::set<std::string> known;
    for (const auto& [name, node] : nodes)
        known.insert(node->architecture);
    known.erase("");
    if (known.size() == 1)
        for (const auto& [name, node] : nodes)
            node->architecture = *known.begin();
}

// Takes it from the line "machine: x86_64", if there is one.
void read_architecture(const std::string& uname, std::string& architecture) {
    static const std::string label = "machine: ";
    const std::size_t found = uname.find(label);
    if (found == uname.npos)
        return;
    const std::size_t begin = found + label.size();
    architecture = uname.substr(begin, uname.find_first_of(" \t\r\n", begin) - begin);
}

} // namespace

bool runs_on(const provider_config& provider, const Node& node) {
    return std::ranges::any_of(node.roles, [&](const std::string& role) {
        return provider.roles_to_run_on.contains(role);
    });
}

Group::Group(const ClusterDefinition& definition, const ClusterDefinition* all)
    : name(definition.subcluster), fwds(all_fwds(definition)), providers(all_providers(fwds)),
      nodes(copy_nodes(definition.nodeList)),
      others(all ? copy_nodes(all->get_nodes_difference(definition)) : decltype(others)()),
      cluster({nodes.begin(), nodes.end()}),
      run({nodes.begin(), nodes.end()}, {others.begin(), others.end()}) {}

bool Group::has_node_for(const provider_config& provider) const {
    const auto is_one = [&](const auto& node) { return runs_on(provider, *node); };
    return members.contains(provider.baseinfo.provider_name) ||
           provider.roles_to_run_on.empty() || // it has no description
           std::ranges::any_of(nodes, is_one) || std::ranges::any_of(others, is_one);
}

void Group::take_rows(std::vector<datastore::Row> stored, const Config& config) {
    std::unordered_map<std::string, Node*> known;
    for (const auto* all : {&nodes, &others})
        for (const auto& node : *all)
            known.emplace(node->name, node.get());
    const auto name = [this](std::string& host) {
        std::string name = run.name_of(host);
        if (!name.empty())
            host = std::move(name);
    };
    for (datastore::Row& row : stored) {
        name(row.hostname);
        std::ranges::for_each(row.node_names, name);
        if (const auto node = known.find(row.hostname);
            row.provider == "uname" && node != known.end())
            read_architecture(row.stdout, node->second->architecture);
    }
    complete_architectures(known);
    // What no definition has is wanted by the configuration, for all nodes.
    const auto is_of_others = [&](const std::string& provider) {
        const ProviderConfigs& all = config.common_opts.m_provider_configs;
        const auto found = all.find(provider);
        return found != all.end() && !found->second->nb_fwd_list.empty() &&
               !providers.contains(provider);
    };
    // A node may have had another name in the run before, or have been taken out since.
    keep_newest(stored, config, &run);
    for (datastore::Row& row : stored) {
        const std::set<std::string> nodes = nodes_of(row);
        // What a node reaches with another tells of both: all pairs together show who is slow.
        // Where MPI doesn't run on a node alone, it doesn't across nodes either.
        const bool is_wanted = !nodes.empty() || is_pair(row, config) || row.provider == "quarrant";
        if (!is_wanted || is_of_others(row.provider))
            continue;
        const bool is_own = is_valid(cluster.find(row.hostname));
        members[row.provider].insert(nodes.begin(), nodes.end());
        (*(is_own ? rows : guest_rows))[row.provider].push_back(std::move(row));
    }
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

std::set<std::string> Group::nodes_of(const datastore::Row& row) const {
    return find_nodes(row.node_names.empty() ? std::vector{row.hostname} : row.node_names);
}

const std::vector<datastore::Row>& Group::rows_of(const std::string& provider) const {
    static const std::vector<datastore::Row> none;
    const auto found = rows->find(provider);
    return found == rows->end() ? none : found->second;
}

} // namespace gorv::analysis
