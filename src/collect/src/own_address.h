#pragma once

#include "model/node.h"

#include <string>
#include <vector>

namespace gorv::collect {

// The address under which the nodes reach this host, where its own name stands for none, or for
// one that only it can reach (as in Debian's /etc/hosts). Empty when the name will do.
std::string address_for_nodes(const std::vector<gorv::Node>& nodes);

} // namespace gorv::collect
