#pragma once

#include "failed_checks.h"
#include "group.h"

namespace gorv::analysis {

// Adds the benchmarks without a result of which no rule tells (class UNTOLD_RUN) to the checks that
// couldn't run. For after the rules.
void add_untold_runs(void* clips_env, const Group& group, FailedChecks& failed);

} // namespace gorv::analysis
