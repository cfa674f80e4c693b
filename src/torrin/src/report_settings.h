#pragma once

#include "model/config.h"

namespace gorv {

// Completes what reports look up of each finding, and says whether the run has passed.
void complete_report_settings(Config& config);

} // namespace gorv
