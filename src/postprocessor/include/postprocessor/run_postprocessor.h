// The last stage of a run: its findings become reports.
#pragma once

#include "model/config.h"

#include <memory>

namespace gorv::postprocessor {

// Renders the findings in the configuration, gives each its category, drops those of
// nodes outside the filter, and sorts them. Throws std::runtime_error when a message
// catalogue can't be read.
void process_issues(const std::shared_ptr<Config>& config);

// The same, then runs the report extensions that the configuration names, else those
// of the framework definitions, else the usual ones. 1 when anything failed; then the
// other reports are still written, unless a file couldn't be opened. Leaves the output
// log at the last report's file.
int run_postprocessor(const std::shared_ptr<Config>& config);

} // namespace gorv::postprocessor
