// Findings that say the same become one issue.
#pragma once

#include "messages.h"
#include "model/config.h"
#include "postprocessor/collapsed_issue.h"

namespace gorv::postprocessor {

// What must agree for that. Without any of it, all findings are one issue.
struct Collapser {
    bool same_id = false;
    bool same_severity = false;
    bool same_message = false;
    bool same_short_message = false; // the message, where a finding has no short one
    bool same_suppressed = false;
    bool same_category = false;
    bool same_subcluster = false;
    bool skip_suppressed = false;
    // For these ids sub-ids don't matter, and each finding gives a row of a table.
    MessageTable tables;

    // The issues stand in the order of their first findings.
    issue_list Collapse(const PostprocessorOptions::findings_type& findings) const;

private:
    using Key = std::vector<std::string>;
    // Equal for findings of one issue.
    Key key(const AnalysisOutput& finding) const;
};

} // namespace gorv::postprocessor
