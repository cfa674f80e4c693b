#pragma once

#include "group.h"
#include "model/config.h"

namespace gorv::analysis {

// Lets each plug-in that the group's definitions name make its facts, once. One that can't
// be opened or throws is logged and costs only its own facts.
void run_plugins(const Group& group, void* clips_env, const PostprocessorOptions& options);

} // namespace gorv::analysis
