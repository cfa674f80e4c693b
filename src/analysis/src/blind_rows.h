// Results that tell nothing although their provider has ended well, because the tool that it looks
// with is missing or has given up. A compiler or a disk that is gone is another matter: these are
// what is looked at.
#pragma once

#include "group.h"

#include <map>
#include <string>

namespace gorv::analysis {

// Those of the group's rows, each with the reason, whose tool works on a node of the same
// subcluster, architecture and roles. Where it works on none, there is nothing for it to see.
std::map<const datastore::Row*, std::string> find_blind_rows(const Group& group);

} // namespace gorv::analysis
