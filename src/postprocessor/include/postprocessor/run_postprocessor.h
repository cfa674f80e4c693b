// The last stage of a run: its findings become reports.
#pragma once

#include "model/config.h"

#include <memory>
#include <string>

namespace gorv::postprocessor {

// The file from which the run reads nodes, settings or results, and which one of its reports would
// overwrite. Empty when there is none.
std::string endangered_file(const Config& config);
// A file of a report that couldn't be written now, with the reason. Empty when there is none.
std::string unwritable_file(const Config& config);
// Throws std::runtime_error when a catalogue with the texts of findings can't be read.
void check_messages(const Config& config);

// For a run without a report: IssueProcessor::ProcessIssues (issue_processor.h) alone.
void process_issues(const std::shared_ptr<Config>& config);

// The same, then runs the report extensions that the configuration names, else those
// of the framework definitions, else the usual ones. 1 when one is missing or anything failed; then
// the other reports are still written, unless a file couldn't be opened. Leaves the output log at
// the last report's file.
int run_postprocessor(const std::shared_ptr<Config>& config);

} // namespace gorv::postprocessor
