#include "pimmet/host_names.h"

#include "trindle/strings.h"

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
    const std::string full = str::lower(node.name), name = without_domain(full);
    by_name_[full] = node.name; // also in place of another node's alias
    for (const std::string& alias : node.aliases)
        by_name_.emplace(str::lower(alias), node.name);

    if (name == full)
        return;
    const auto [entry, is_new] = by_short_name_.emplace(name, node.name);
    if (!is_new)
        entry->second.clear();
}

std::string HostNames::find(const std::string& any_host) const {
    const std::string host = str::lower(any_host);
    for (const std::string& name : {host, without_domain(host)})
        if (const auto found = by_name_.find(name); found != by_name_.end())
            return found->second;
    const auto found = by_short_name_.find(host);
    return found == by_short_name_.end() ? "" : found->second;
}

} // namespace gorv::node
