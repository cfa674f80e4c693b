// The report that is ordered by category.
#pragma once

#include "postprocessor/category_map.h"

#include <string>

namespace gorv::postprocessor {

class CategoryPrinting {
public:
    // Has nothing to print: a member waits so for the report data.
    CategoryPrinting() = default;
    // In detail, an issue shows its id, message, remedy, nodes and tests; otherwise
    // one sentence and its nodes.
    CategoryPrinting(const PostprocessorExtensionData& data, bool detailed);

    // Everything: summary, validation, nodes, node groups and categories.
    void PrintReport() const;

    void PrintSummary() const;
    // Nothing when no framework definition validates anything.
    void PrintValidation() const;
    void PrintNodes() const;
    // Every category of issues.
    void PrintCategories() const;
    void PrintCategory(const std::string& category) const;
    // The line above the issues of a subcluster or node group.
    void PrintHeader(const std::string& label, const std::string& subcluster,
                     const std::string& indent) const;

private:
    // The category's issues, by the subclusters of a node file or by the groups of a
    // node-group file.
    void PrintSubclusters(const std::string& category) const;
    void PrintNodeGroups(const std::string& category) const;
    // Those of one of them, below its label.
    void PrintGroup(const std::string& category, const std::string& subcluster,
                    const std::string& label) const;
    void PrintIssues(const std::string& category, const std::string& subcluster,
                     const std::string& indent) const;
    void PrintIssue(const CollapsedAnalysisOutput& issue, const std::string& prefix) const;
    void PrintIssueLong(const CollapsedAnalysisOutput& issue, const std::string& prefix) const;

    PostprocessorExtensionData data_;
    CategoryMap category_map_;
    bool detailed_ = false;
};

} // namespace gorv::postprocessor
