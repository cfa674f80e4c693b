// Hosts as results and group files name them, which isn't always as the node list does.
#pragma once

#include "model/node.h"

#include <map>
#include <string>
#include <vector>

namespace gorv::node {

class HostNames {
public:
    HostNames() = default;
    explicit HostNames(const std::vector<Node>& nodes);

    void add(const Node& node);

    // The name of the node that a host is: the one of that name or alias, else the only
    // one that differs from it by a domain. Capital and small letters are the same. Empty
    // when there is none.
    std::string find(const std::string& host) const;

private:
    // Both by names in small letters.
    std::map<std::string, std::string> by_name_; // aliases too
    // Nodes whose names have a domain, by what stands before it; empty for two of them.
    std::map<std::string, std::string> by_short_name_;
};

} // namespace gorv::node
