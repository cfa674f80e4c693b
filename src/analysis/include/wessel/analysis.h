// The analysis stage: judges what the datastores hold by the rules of the framework
// definitions.
#pragma once

#include "model/config.h"

namespace gorv::analysis {

// Fills the run's findings (diagnoses, signs, all of them) in config.post_opts and says
// which definitions were skipped. 0 also without any finding; 1 when a part of the
// knowledge base can't be loaded, or a part of the stored results can't be read.
int run_analysis(Config& config);

} // namespace gorv::analysis
