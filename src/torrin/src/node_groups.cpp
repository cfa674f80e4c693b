#include "node_groups.h"

#include "keeve/schema.h"
#include "keeve/select.h"
#include "pimmet/host_names.h"
#include "pimmet/nodelist.h"
#include "preprocessor/node_group_parser.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>

namespace gorv {

namespace {

time_t last_run_of(const std::string& host) {
    std::vector<datastore::Row> rows;
    datastore::select_data("SELECT MAX(Unique_timestamp) FROM " + datastore::table_view +
                               " WHERE Hostname = ?",
                           {host}, rows, {{"Unique_timestamp", 0}});
    time_t last = 0;
    for (const datastore::Row& row : rows)
        last = std::max(last, row.unique_timestamp);
    return last;
}

// A node may have got a domain, or lost it, since its first results. It has its latest name; two
// names of one run are two nodes.
void leave_out_former_names(std::set<std::string>& names) {
    std::map<std::string, std::vector<std::string>> alike;
    for (const std::string& name : names)
        alike[str::lower(name.substr(0, name.find('.')))].push_back(name);
    for (const auto& [short_name, hosts] : alike) {
        if (hosts.size() == 1)
            continue;
        std::multimap<time_t, std::string, std::greater<>> latest_first;
        for (const std::string& host : hosts)
            latest_first.emplace(last_run_of(host), host);
        node::HostNames later, all;
        time_t run = 0;
        for (const auto& [last, host] : latest_first) {
            if (last != run)
                later = all;
            run = last;
            if (later.find(host).empty()) {
                Node node;
                node.name = host;
                all.add(node);
            } else {
                names.erase(host);
            }
        }
    }
}

// Those that results are stored of.
std::vector<Node> find_stored_nodes() {
    std::vector<datastore::Row> rows;
    datastore::select_data(datastore::with_hosts + "SELECT name FROM host WHERE name IS NOT NULL",
                           rows, {{"Hostname", 0}});
    std::set<std::string> names; // two databases may know the same node
    for (const datastore::Row& row : rows)
        names.insert(row.hostname);
    leave_out_former_names(names);
    std::vector<Node> nodes;
    for (const std::string& name : names) {
        Node& node = nodes.emplace_back();
        node.name = name;
        node::complete(node);
    }
    return nodes;
}

// A misspelt name in the filter would read as a healthy node.
bool are_tested(const std::vector<std::string>& filter, const std::vector<Node>& tested) {
    bool all = true;
    for (const std::string& name : filter)
        if (std::ranges::find(tested, name, &Node::name) == tested.end()) {
            const std::string meant = node::HostNames(tested).find(name);
            log::ErrorLog(log::ERROR)
                << "Node " << name << " wasn't tested, so nothing is known of it."
                << (meant.empty() ? "" : " Do you mean " + meant + "?");
            all = false;
        }
    return all;
}

} // namespace

bool build_node_groups(Config& config) {
    std::vector<Node> nodes = config.layer_config.nodes;
    if (nodes.empty())
        nodes = find_stored_nodes();
    if (nodes.empty()) {
        log::ErrorLog(log::ERROR) << "No results can be read from "
                                  << str::vect_to_str(config.common_opts.datastores, ", ") << ".";
        return false;
    }
    if (!are_tested(config.a_opts.filter.nodes, nodes))
        return false;

    const auto all = std::make_shared<ClusterDefinition>();
    for (const Node& node : nodes)
        all->insert_node_instance(node);
    if (config.operation_list[Config::ANALYZE])
        config.post_opts.nodes = std::move(nodes);
    CommonOptions& options = config.common_opts;
    options.base_cluster_definition = all;
    if (preproc::NodeGroupParser::create_node_groups(config) != 0)
        return false;

    auto& groups = options.subcluster_mapping;
    if (groups.empty()) {
        const auto& roots = options.fwd_attributes->fwd_roots;
        groups[DEFAULT_CLUSTER] = std::make_shared<ClusterDefinition>(*all);
        groups[DEFAULT_CLUSTER]->mappedFwd.insert(roots.begin(), roots.end());
    }
    // Reports look exclusions up by the definitions' names, and print them.
    const auto name_of = [&](const std::string& path) {
        const auto found = options.fwd_attributes->fwds.find(path);
        return found == options.fwd_attributes->fwds.end() ? path : found->second->name;
    };
    for (const auto& [name, group] : groups)
        for (const auto& [root, excluded] : std::map(group->excluded_fwds))
            for (const std::string& path : excluded)
                group->excluded_fwds[name_of(root)].insert(name_of(path));
    return true;
}

} // namespace gorv
