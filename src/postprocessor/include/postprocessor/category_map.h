// The issues of a report by category and node group, and the verdict on the run.
#pragma once

#include "postprocessor/extension.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace gorv::postprocessor {

class CategoryMap {
public:
    CategoryMap() = default;
    // In detail, an issue is what has the same id and message, and messages that have
    // a table are merged into it. Otherwise it is what has the same short message.
    CategoryMap(const PostprocessorExtensionData& data, bool detailed);

    // Suppressed issues are found under "SUPPRESSED" whatever their own category is.
    const issue_list& GetIssuesByCategory(const std::string& category,
                                          const std::string& subcluster) const;
    // Only those of them that belong to no node group.
    const issue_list& GetSuppressedIssues() const { return GetIssuesByCategory("SUPPRESSED", ""); }
    issue_list GetAllIssues() const;
    // The node group under which an issue is found.
    static const std::string& GetSubCategory(const std::shared_ptr<CollapsedAnalysisOutput>& issue);

    const std::set<std::string>& GetCategories() const { return categories_; }
    // Node groups that have nodes.
    std::set<std::string> GetSubclusters() const;
    std::vector<std::string> GetNodesInSubcluster(const std::string& subcluster) const;

    // Errors of the run, informational and suppressed messages are no issues.
    static bool IsNonIssueCategory(const std::string& category);
    // How many issues of the category the node groups have.
    int GetNumIssuesByCategory(const std::string& category) const;
    bool FoundIssues(const std::string& category) const;
    // How many issues there are, in whatever category and node group, or in none.
    int GetNumIssuesFound() const;
    // The names as the findings give them.
    std::set<std::string> GetNodesByCategory(const std::string& category) const;
    std::set<std::string> GetIssueNodes() const;

    // The line that tells how many tests failed to run; empty when all have run.
    std::string GetWarningString() const;
    // "3 issues found - FUNCTIONALITY (2), PERFORMANCE (1)"
    std::string GetOverallResult() const;
    // The same as a line of a report, behind "  Overall Result: ".
    std::string GetOverallResultString() const;

private:
    std::set<std::string> categories_;
    std::map<std::string, std::vector<std::string>> subcluster_nodes_;
    std::map<std::pair<std::string, std::string>, issue_list> issues_;
};

} // namespace gorv::postprocessor
