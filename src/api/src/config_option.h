#pragma once

#include "model/config.h"

#include <string>

namespace gorvapi {

// Stores the value of the configuration file's element that the tag names. A refused tag or
// value is logged, and nothing changes.
bool set_config_option(gorv::Config& config, const std::string& tag, const std::string& value);

} // namespace gorvapi
