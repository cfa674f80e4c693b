#pragma once

#include "model/config.h"

namespace gorv {

// Writes each rule of rule_config to a CLIPS file of its own and names the file to the user.
// 1, after a record of each, when some can't be written; the others are.
int write_rule_files(Config& config);

} // namespace gorv
