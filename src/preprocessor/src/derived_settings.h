// What a run derives from the framework definitions and datastores that it has loaded.
#pragma once

#include "model/config.h"

namespace gorv::preproc {

// Reads the description of every provider that a definition asks for, and forgets those
// without a good one. False when none is left.
bool build_provider_list(Config& config);

// Names the opened sources of provider output, for display.
void find_database_names(Config& config);

// Adds the parameter that names the definitions' analyzer extensions.
void populate_config_params_checks(Config& config);

} // namespace gorv::preproc
