#pragma once

#include "model/config.h"

namespace gorv::preproc {

// Whether the run has what its stages need before any configuration file is read:
// reads the node file or, for a collection without one, looks for nodes, and learns
// which diagnoses an analysis can make. Says what is missing.
bool check_configuration(Config& config);

} // namespace gorv::preproc
