#include "wessel/host_names.h"

namespace gorv::analysis {

namespace {

std::string without_domain(const std::string& host) {
    return host.substr(0, host.find('.'));
}

} // namespace

HostNames::HostNames(const NsCluster::Cluster& cluster) : cluster_(cluster) {
    for (const auto& node : cluster) {
        const std::string name = without_domain(node->name);
        if (name == node->name)
            continue;
        const auto [entry, is_new] = by_short_name_.emplace(name, node->name);
        if (!is_new)
            entry->second.clear();
    }
}

std::string HostNames::find(const std::string& host) const {
    for (const std::string& name : {host, without_domain(host)})
        if (const auto found = cluster_.find(name); is_valid(found))
            return get_node(found).name;
    const auto found = by_short_name_.find(host);
    return found == by_short_name_.end() ? "" : found->second;
}

} // namespace gorv::analysis
