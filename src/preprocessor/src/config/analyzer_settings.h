// What the main configuration says of the analysis: parameters, how old data may
// be, which findings to suppress.
#pragma once

#include "model/config.h"

#include <libxml/tree.h>

namespace gorv::preproc {

// Adds to config_params and suppressions, but only when there is a "config" element.
void parse_tag_config(const xmlNode* analyzer, Config& config);

// Turns the age of data from days into seconds, once all parameters are known; the last one counts.
// Throws std::invalid_argument when it is no number.
void settle_data_age(Config& config);

} // namespace gorv::preproc
