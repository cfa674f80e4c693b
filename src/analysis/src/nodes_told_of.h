// Which nodes a result tells of, and whom one that has failed accuses.
#pragma once

#include "results.h"

#include <set>
#include <string>
#include <vector>

namespace gorv::analysis {

// The one that has begun the run, and the others unless each begins one of its own.
std::set<std::string> nodes_told_of(const datastore::Row& row, const provider_config& provider,
                                    bool lacks_program);

// One node is enough to make a run fail. So a failure tells nothing of those on which the provider
// ended well in the same collection, unless it did on all of them. Where it did on others only, a
// node may have had no other partner than a broken one: such a failure is explained.
void clear_nodes_that_are_well(std::vector<Result>& results);

} // namespace gorv::analysis
