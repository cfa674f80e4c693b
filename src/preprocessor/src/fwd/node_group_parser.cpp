#include "preprocessor/node_group_parser.h"

#include "fwd/fwd_loader.h"
#include "pimmet/host_names.h"
#include "pimmet/nodelist.h"
#include "pimmet/xml.h"
#include "setting_values.h"
#include "trindle/log.h"
#include "trindle/output_log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <optional>
#include <utility>

namespace gorv::preproc {

namespace {

using log::ErrorLog;

const std::string all_nodes_group = "All";

// Nodes that name subclusters of their own leave no room for groups of the user.
bool has_subclusters(const Config& config) {
    return std::ranges::any_of(config.layer_config.nodes, historic_subcluster_present);
}

bool is_user_group(const ClusterDefinition& group) {
    return !group.generated;
}

// Nothing when a node file can't be read.
std::optional<std::vector<Node>> parse_node_group(const xmlNode* group, const Config& config) {
    std::vector<Node> nodes;
    auto add = [&](const node::Nodelist& list) {
        nodes.insert(nodes.end(), list.nodes.begin(), list.nodes.end());
    };
    for (const std::string& path :
         xml::get_str_list(xml::get_child_node(group, "nodefiles"), "path")) {
        node::Nodelist list;
        if (!node::read_nodefile(path, list)) {
            log::OutputLog() << "Please check the hostfile included by the <nodefiles> tag in: "
                             << config.common_opts.node_group_path << "\n";
            return std::nullopt;
        }
        add(list);
    }
    add(node::Nodelist(xml::get_str_list(xml::get_child_node(group, "nodes"), "node")));
    return nodes;
}

bool read_group(const xmlNode* element, Config& config) {
    ClusterDefinition group;
    if (!xml::get_attr(element, "name", group.subcluster)) {
        ErrorLog(log::WARNING) << place_of(element) << "A node group without a name has no effect.";
        return true;
    }
    const auto nodes = parse_node_group(element, config);
    if (!nodes)
        return false;
    if (nodes->empty()) {
        ErrorLog(log::WARNING) << place_of(element) << "The node group " << group.subcluster
                               << " has no nodes.";
        return true;
    }
    for (const Node& node : *nodes)
        group.insert_node_instance(node);

    // The group of all nodes would take the place of a user's of that name, and nobody
    // would judge its nodes.
    auto& groups = config.common_opts.subcluster_mapping;
    if (group.subcluster == all_nodes_group || groups.contains(group.subcluster))
        ErrorLog(log::ERROR) << "Failed to add " << group.subcluster << "to list of groups\n";
    else
        groups[group.subcluster] = std::make_shared<ClusterDefinition>(group);
    return true;
}

// The user's groups call their nodes as the run does, and say no more of them than roles. Returns
// the hosts that the run doesn't have, by group.
std::map<std::string, std::set<std::string>> match_hosts(const std::vector<Node>& tested,
                                                         Config& config) {
    std::map<std::string, std::set<std::string>> unknown;
    const node::HostNames names(tested);
    std::map<std::string, const Node*> by_name;
    for (const Node& node : tested)
        by_name[node.name] = &node;
    for (const auto& [name, group] : config.common_opts.subcluster_mapping) {
        if (!is_user_group(*group))
            continue;
        for (const auto& member : std::exchange(group->nodeList, {})) {
            Node node = *member;
            if (const auto same = by_name.find(names.find(node.name)); same != by_name.end()) {
                node = *same->second;
                node.aliases.insert(member->aliases.begin(), member->aliases.end());
                if (!member->roles.empty())
                    node.roles = member->roles;
            } else {
                unknown[name].insert(node.name);
            }
            group->insert_node_instance(node);
        }
    }
    return unknown;
}

// A tree of its own for a group, as groups may lose parts of it. Empty for a
// definition that isn't part of the run.
FwdNode::ptr_type copy_of_fwd(const std::string& path, const Config& config) {
    for (const auto& root : config.common_opts.fwd_attributes->fwd_roots)
        if (const auto found = root->find(path))
            return found->clone();
    return {};
}

// Maps one definition to the groups that are to run it; "paths" are those mapped
// so far.
bool parse_fwd_node(const xmlNode* element, Config& config, std::set<std::string>& paths) {
    std::string name;
    if (!xml::get_attr(element, "name", name)) {
        ErrorLog(log::ERROR) << "The framework definition: " << name
                             << "was not found for this run. No filtering done.\n";
        return true;
    }
    const std::string path = real_path(process_fwd(config, name));
    if (!paths.insert(path).second) {
        log::OutputLog() << "ERROR: The framework definition " << name
                         << " has been declared multiple times in the node group file.\n"
                            "Please correct the node group file framework definition groups and "
                            "try again. For assistance please refer to either the User's Guide or "
                            "the sample node group file provided.\n\n";
        return false;
    }
    auto& groups = config.common_opts.subcluster_mapping;
    const auto fwd = copy_of_fwd(path, config);
    if (!fwd) { // it may be part of another run
        if (std::error_code error; !std::filesystem::exists(path, error))
            ErrorLog(log::WARNING)
                << place_of(element) << "There is no framework definition " << path;
        return true;
    }
    for (const std::string& group :
         xml::get_str_list(xml::get_child_node(element, "nodegroups"), "group"))
        if (const auto found = groups.find(group); found != groups.end())
            found->second->mappedFwd.insert(fwd);
        else
            ErrorLog(log::WARNING) << place_of(element) << "There is no node group " << group
                                   << " to run " << name << ".";
    return true;
}

// A definition that the user's groups run is run by a group of the remaining nodes
// too. Definitions of the same groups share it.
void create_implicit_groups(const std::string& path, Config& config) {
    auto& groups = config.common_opts.subcluster_mapping;
    ClusterDefinition rest;
    rest.generated = true;
    for (const auto& [name, group] : groups)
        if (is_user_group(*group) && group->get_root_fwd_path().contains(path))
            rest.excluded_groups.insert(name);
    if (rest.excluded_groups.empty())
        return;
    rest.subcluster =
        rest.excluded_groups.size() > 1 ? "All-except-nodegroups" : "All-except-nodegroup";
    for (const std::string& name : rest.excluded_groups)
        rest.subcluster += "-" + name;

    const auto fwd = copy_of_fwd(path, config);
    const auto same = groups.find(rest.subcluster);
    if (same != groups.end() && same->second->generated) {
        same->second->mappedFwd.insert(fwd);
        return;
    }
    rest.mappedFwd.insert(fwd);
    // Without a node file the nodes are those of the database, which come later.
    if (!config.common_opts.nodefile.empty())
        for (const Node& node : config.layer_config.nodes)
            if (std::ranges::none_of(rest.excluded_groups, [&](const std::string& name) {
                    return groups.at(name)->is_node_present(node) != nullptr;
                }))
                rest.insert_node_instance(node);
    if (!groups.emplace(rest.subcluster, std::make_shared<ClusterDefinition>(rest)).second)
        ErrorLog(log::ERROR) << "Failed to add " << rest.subcluster << "to list of groups";
}

// Takes the first place of a definition out of a tree.
bool remove_fwd(FwdNode& tree, const std::string& path) {
    for (auto& group : tree.group_list)
        for (const auto& member : group) {
            if (member->fwd->full_path == path) {
                group.erase(member);
                return true;
            }
            if (remove_fwd(*member, path))
                return true;
        }
    return false;
}

// All nodes run what the user's groups don't.
void create_all_group(Config& config) {
    auto all = std::make_shared<ClusterDefinition>();
    all->generated = true;
    all->subcluster = all_nodes_group;
    for (const Node& node : config.layer_config.nodes)
        all->insert_node_instance(node);

    auto& groups = config.common_opts.subcluster_mapping;
    for (const auto& root : config.common_opts.fwd_attributes->fwd_roots) {
        const std::string& root_path = root->fwd->full_path;
        const auto tree = root->clone();
        bool is_run_by_user_group = false;
        for (const auto& [name, group] : groups) {
            if (!is_user_group(*group))
                continue;
            for (const std::string& path : group->get_root_fwd_path()) {
                if (path == root_path)
                    is_run_by_user_group = true;
                else if (remove_fwd(*tree, path))
                    all->excluded_fwds[root_path].insert(path);
            }
        }
        if (!is_run_by_user_group)
            all->mappedFwd.insert(tree);
    }
    groups[all->subcluster] = all;
}

// Fills the groups that are still empty from the nodes of the database.
void update_nodes_from_db(Config& config) {
    const auto& base = config.common_opts.base_cluster_definition;
    if (!base)
        return;
    std::vector<Node> tested;
    for (const auto& node : base->get_default_node_list())
        tested.push_back(*node);
    auto& groups = config.common_opts.subcluster_mapping;
    // A site's groups may name more hosts than a run tests. Nothing is known of the others.
    for (const auto& [name, hosts] : match_hosts(tested, config)) {
        ErrorLog(log::ERROR) << "Not tested, so left out of the node group " << name << ": "
                             << str::join_set_strings(hosts);
        std::erase_if(groups.at(name)->nodeList,
                      [&](const auto& node) { return hosts.contains(node->name); });
    }
    for (const auto& [name, group] : groups) {
        if (is_user_group(*group) || group->getNodeListSize() > 0)
            continue;
        ClusterDefinition excluded;
        for (const std::string& user_group : group->excluded_groups)
            if (const auto found = groups.find(user_group); found != groups.end())
                for (const auto& node : found->second->get_default_node_list())
                    excluded.insert_node_instance(*node);
        for (const auto& node : base->get_nodes_difference(excluded))
            group->insert_node_instance(*node);
    }
    std::erase_if(groups, [](const auto& entry) { return !entry.second->is_valid_data(); });
}

} // namespace

int NodeGroupParser::parse_group_file(Config& config) {
    if (!is_node_group_file_available(config))
        return 0;
    const std::string& path = config.common_opts.node_group_path;
    const xml::File file(path,
                         config.layer_config.install_path + installed::SETTINGS + "/nodegroup.xsd");
    if (!file) {
        ErrorLog(log::ERROR) << "Failed to open and validate group file " << path << "\n";
        return 1;
    }
    if (has_subclusters(config))
        ErrorLog(log::WARNING) << "The node groups of " << path
                               << " have no effect, as the node file names subclusters.";
    else
        for (const xmlNode* group : xml::get_child_nodes(file.root(), "nodegroup"))
            if (!read_group(group, config))
                return 1;

    auto& groups = config.common_opts.subcluster_mapping;
    if (groups.empty())
        return 0;
    match_hosts(config.layer_config.nodes, config);
    std::set<std::string> fwds;
    for (const xmlNode* fwd : xml::get_child_nodes(file.root(), "fwd"))
        if (!parse_fwd_node(fwd, config, fwds)) {
            groups.clear();
            return 1;
        }
    for (const std::string& fwd : fwds)
        create_implicit_groups(fwd, config);
    return 0;
}

int NodeGroupParser::create_node_groups(Config& config) {
    if (!is_node_group_file_available(config))
        return 0;
    if (!has_subclusters(config))
        create_all_group(config);
    update_nodes_from_db(config);
    return 0;
}

bool NodeGroupParser::is_node_group_file_available(const Config& config) {
    return !config.common_opts.node_group_path.empty();
}

} // namespace gorv::preproc
