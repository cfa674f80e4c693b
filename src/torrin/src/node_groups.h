#pragma once

#include "model/config.h"

namespace gorv {

// Says which nodes the run tests and in which groups they are judged and reported. False,
// with a record, when there is none, or the filter names another.
bool build_node_groups(Config& config);

} // namespace gorv
