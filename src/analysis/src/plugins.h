#pragma once

#include "group.h"
#include "model/config.h"

#include <map>
#include <string>

namespace gorv::analysis {

// Lets each plug-in that the group's definitions name make its facts, once. One that can't be
// opened or throws is logged and costs only its own facts; returns these with the reason. Results
// that a plug-in can't read tell nothing any more.
std::map<std::string, std::string> run_plugins(Group& group, void* clips_env,
                                               const PostprocessorOptions& options);

} // namespace gorv::analysis
