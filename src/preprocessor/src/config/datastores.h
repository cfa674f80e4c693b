// The databases of a run: those of the command line, else those of the main
// configuration, else the user's own.
#pragma once

#include "model/config.h"

#include <libxml/tree.h>

namespace gorv::preproc {

// Fills datastore_cfg_list with records that can be opened: for writing when the run
// collects, else for reading. False after logging what is wrong.
bool read_datastores(xmlNode* configuration, Config& config);

} // namespace gorv::preproc
