// The databases of a run: those of the command line, else those of the main
// configuration, else the user's own.
#pragma once

#include "model/config.h"

#include <libxml/tree.h>

namespace gorv::preproc {

// Fills datastore_cfg_list: for writing when the run collects, else for reading. False after
// logging what is wrong.
bool parse_tag_db(const xmlNode* configuration, Config& config);

// Completes those records so that they can be opened. False, after logging it, when none of them
// is of use to the run.
bool configure_tag_db(Config& config);

} // namespace gorv::preproc
