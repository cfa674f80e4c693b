#pragma once

#include "model/config.h"

namespace gorv::preproc {

// Reads the node file or, for a collection without one, looks for the nodes of a batch job.
// Completes the run's nodes; subclusters that it ignores are forgotten here, for all stages. False,
// after saying why, when the file is no good or a collection has no nodes.
bool find_nodes(Config& config);

} // namespace gorv::preproc
