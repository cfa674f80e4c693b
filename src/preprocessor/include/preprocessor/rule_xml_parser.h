// Rule descriptions for the rule generator.
#pragma once

#include "model/config.h"

namespace gorv {

// Reads rule_config.rules_xml into rule_config. 1 when any part or rule of it was
// refused, after logging which.
int parseRulesXML(Config& config);

} // namespace gorv
