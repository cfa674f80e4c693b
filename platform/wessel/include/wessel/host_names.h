// Hosts as their results name them, which isn't always as the node list does.
#pragma once

#include "wessel/cluster.h"

#include <map>
#include <string>

namespace gorv::analysis {

class HostNames {
public:
    // Refers to the cluster.
    explicit HostNames(const NsCluster::Cluster& cluster);

    // The name of the node that a host is: the one of that name or alias, else the only
    // one that differs from it by a domain. Empty when there is none.
    std::string find(const std::string& host) const;

private:
    const NsCluster::Cluster& cluster_;
    // Nodes whose names have a domain, by what stands before it; empty for two of them.
    std::map<std::string, std::string> by_short_name_;
};

} // namespace gorv::analysis
