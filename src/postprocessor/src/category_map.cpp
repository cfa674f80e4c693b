#include "postprocessor/category_map.h"

#include "collapser.h"
#include "issue_links.h"
#include "trindle/strings.h"

namespace gorv::postprocessor {

CategoryMap::CategoryMap(const PostprocessorExtensionData& data, bool detailed)
    : categories_(data.message_categories) {
    if (data.default_subcluster_only)
        for (const Node& node : *data.nodes)
            subcluster_nodes_[node.subcluster].push_back(node.name);
    else
        for (const auto& [name, group] : *data.subclusters)
            for (const std::string& node : group->get_node_names())
                subcluster_nodes_[name].push_back(node);

    Collapser collapser;
    collapser.same_suppressed = collapser.same_category = collapser.same_subcluster = true;
    if (detailed) {
        collapser.same_id = collapser.same_message = true;
        collapser.tables = MessageTable(data.tables);
    } else {
        collapser.same_short_message = true;
    }

    const IssueSources sources(data);
    for (const auto& issue : collapser.Collapse(*data.analysis_outputs)) {
        issue->fwd_paths = sources.GetOutputFWD(issue->get_id());
        const AnalysisOutput& finding = issue->first();
        const std::string category = finding.suppressed ? "SUPPRESSED" : finding.category;
        issues_[{category, GetSubCategory(issue)}].push_back(issue);
    }
}

const issue_list& CategoryMap::GetIssuesByCategory(const std::string& category,
                                                   const std::string& subcluster) const {
    static const issue_list none;
    const auto found = issues_.find({category, subcluster});
    return found == issues_.end() ? none : found->second;
}

issue_list CategoryMap::GetAllIssues() const {
    issue_list all;
    for (const auto& [place, issues] : issues_)
        all.insert(all.end(), issues.begin(), issues.end());
    return all;
}

const std::string&
CategoryMap::GetSubCategory(const std::shared_ptr<CollapsedAnalysisOutput>& issue) {
    return issue->first().subcluster;
}

std::set<std::string> CategoryMap::GetSubclusters() const {
    std::set<std::string> names;
    for (const auto& [name, nodes] : subcluster_nodes_)
        names.insert(name);
    return names;
}

std::vector<std::string> CategoryMap::GetNodesInSubcluster(const std::string& subcluster) const {
    const auto found = subcluster_nodes_.find(subcluster);
    return found == subcluster_nodes_.end() ? std::vector<std::string>() : found->second;
}

bool CategoryMap::IsNonIssueCategory(const std::string& category) {
    return category == "ERROR" || category == "INFORMATIONAL" || category == "SUPPRESSED";
}

int CategoryMap::GetNumIssuesByCategory(const std::string& category) const {
    int count = 0;
    for (const auto& [subcluster, nodes] : subcluster_nodes_)
        count += int(GetIssuesByCategory(category, subcluster).size());
    return count;
}

bool CategoryMap::FoundIssues(const std::string& category) const {
    return GetNumIssuesByCategory(category) > 0;
}

int CategoryMap::GetNumIssuesFound() const {
    int count = 0;
    for (const auto& [place, issues] : issues_)
        if (!IsNonIssueCategory(place.first))
            count += int(issues.size());
    return count;
}

std::set<std::string> CategoryMap::GetNodesByCategory(const std::string& category) const {
    std::set<std::string> names;
    for (const auto& [subcluster, nodes] : subcluster_nodes_)
        for (const auto& issue : GetIssuesByCategory(category, subcluster))
            names.insert(issue->nodes.begin(), issue->nodes.end());
    return names;
}

std::set<std::string> CategoryMap::GetIssueNodes() const {
    std::set<std::string> names;
    for (const std::string& category : categories_)
        if (!IsNonIssueCategory(category))
            names.merge(GetNodesByCategory(category));
    return names;
}

std::string CategoryMap::GetWarningString() const {
    const int errors = GetNumIssuesByCategory("ERROR");
    if (errors == 0)
        return "";
    return "**WARNING**: " + std::to_string(errors) + " test" + (errors > 1 ? "s" : "") +
           " failed to run. Information may be incomplete. See " + WARNINGS_LOG +
           " for more information.\n";
}

std::string CategoryMap::GetOverallResult() const {
    int total = 0;
    std::vector<std::string> counts;
    for (const std::string& category : categories_) {
        const int count = IsNonIssueCategory(category) ? 0 : GetNumIssuesByCategory(category);
        total += count;
        if (count > 0)
            counts.push_back(category + " (" + std::to_string(count) + ")");
    }
    if (total > 0)
        return std::to_string(total) + " issue" + (total > 1 ? "s" : "") + " found - " +
               str::vect_to_str(counts, ", ");
    return FoundIssues("ERROR") ? "Could not run all tests." : "No issues found";
}

std::string CategoryMap::GetOverallResultString() const {
    return "  Overall Result: " + GetOverallResult();
}

} // namespace gorv::postprocessor
