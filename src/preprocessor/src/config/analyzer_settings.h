// What the main configuration says of the analysis: parameters, how old data may
// be, which findings to suppress.
#pragma once

#include "model/config.h"

#include <libxml/tree.h>

namespace gorv::preproc {

// Adds to config_params and suppressions, but only when there is a "config" element.
// Throws std::invalid_argument when the age of data is no number.
void parse_tag_config(const xmlNode* analyzer, Config& config);

} // namespace gorv::preproc
