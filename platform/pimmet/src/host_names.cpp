#include "pimmet/host_names.h"

#include "trindle/hosts.h"

namespace gorv::node {

namespace {

std::string without_domain(const std::string& host) {
    return host.substr(0, host.find('.'));
}

} // namespace

HostNames::HostNames(const std::vector<Node>& nodes) {
    for (const Node& node : nodes)
        add(node);
}

void HostNames::add(const Node& node) {
    by_name_[node.name] = node.name; // also in place of another node's alias
    for (const std::string& alias : node.aliases)
        by_name_.emplace(alias, node.name);
    if (node.name == "localhost")
        by_name_.emplace(host_name(), node.name);

    const std::string name = without_domain(node.name);
    if (name == node.name)
        return;
    const auto [entry, is_new] = by_short_name_.emplace(name, node.name);
    if (!is_new)
        entry->second.clear();
}

std::string HostNames::find(const std::string& host) const {
    for (const std::string& name : {host, without_domain(host)})
        if (const auto found = by_name_.find(name); found != by_name_.end())
            return found->second;
    const auto found = by_short_name_.find(host);
    return found == by_short_name_.end() ? "" : found->second;
}

} // namespace gorv::node
