// Loads framework definitions with everything that they include, and lists them.
#pragma once

#include "model/config.h"

#include <string>

namespace gorv::preproc {

struct FWDParser {
    // Loads the chosen definitions, then the report and knowledge-base configurations
    // that they name. 0, or 1 after logging what is wrong.
    static int load_fwds(Config& config);

    // "list" prints all definitions by folder, any other name that definition and
    // what it includes. False when that can't be loaded.
    static bool print_fwds_with_rules(const std::string& name, Config& config);
};

} // namespace gorv::preproc
