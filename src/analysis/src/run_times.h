// When nodes ran something together, for the rules that compare what they told: classes RUN_TIME
// and DATABASE.
#pragma once

#include "group.h"

namespace gorv::analysis {

// For before the rules.
void make_time_facts(void* clips_env, const Group& group);

} // namespace gorv::analysis
