#include "collapser.h"

#include "trindle/strings.h"

#include <map>

namespace gorv::postprocessor {

Collapser::Key Collapser::key(const AnalysisOutput& finding) const {
    Key key;
    if (same_id)
        key.push_back(tables.IsTable(finding.id) ? str::remove_sub_id(finding.id) : finding.id);
    if (same_severity)
        key.push_back(std::to_string(finding.severity));
    if (same_message)
        key.push_back(finding.message);
    if (same_short_message)
        key.push_back(finding.short_message.empty() ? finding.message : finding.short_message);
    if (same_suppressed)
        key.push_back(finding.suppressed ? "suppressed" : "");
    if (same_category)
        key.push_back(finding.category);
    if (same_subcluster)
        key.push_back(finding.subcluster);
    return key;
}

issue_list Collapser::Collapse(const PostprocessorOptions::findings_type& findings) const {
    issue_list issues;
    std::map<Key, CollapsedAnalysisOutput*> by_key;
    for (const auto& finding : findings) {
        if (skip_suppressed && finding->suppressed)
            continue;
        CollapsedAnalysisOutput*& issue = by_key[key(*finding)];
        if (!issue) {
            issue = issues.emplace_back(std::make_shared<CollapsedAnalysisOutput>()).get();
            issue->is_table = tables.IsTable(finding->id);
            if (issue->is_table)
                issue->table = Table(tables.GetHeaders(finding->id));
        }
        issue->append(finding);
        if (issue->is_table)
            issue->table.InsertRow(tables.GetRow(finding->id, finding->message_args),
                                   finding->nodes);
    }
    for (const auto& issue : issues)
        issue->table.Sort();
    return issues;
}

} // namespace gorv::postprocessor
