#pragma once

#include "failed_checks.h"
#include "group.h"
#include "model/config.h"

namespace gorv::analysis {

// Lets each plug-in that the group's definitions name make its facts, once. One that can't
// be opened or throws is logged, costs only its own facts and is among the failed checks.
void run_plugins(const Group& group, void* clips_env, const PostprocessorOptions& options,
                 FailedChecks& failed);

} // namespace gorv::analysis
