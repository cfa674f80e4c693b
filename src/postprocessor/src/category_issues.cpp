// The categories of the category report with their issues.
#include "model/version.h"
#include "postprocessor/category_printing.h"
#include "postprocessor/print.h"
#include "postprocessor/string_interface.h"
#include "postprocessor/utility_functions.h"
#include "trindle/strings.h"
#include "trindle/wrap.h"

#include <algorithm>

namespace gorv::postprocessor {

void CategoryPrinting::PrintCategories() const {
    for (const std::string& category : category_map_.GetCategories())
        if (!CategoryMap::IsNonIssueCategory(category))
            PrintCategory(category);
}

void CategoryPrinting::PrintCategory(const std::string& category) const {
    const bool found = category_map_.FoundIssues(category);
    if (category == "INFORMATIONAL") {
        if (!found)
            return;
        rule(data_.width);
    }
    write((category == "ERROR" ? "RUNTIME ERRORS" : category) + "\n");
    if (!found) {
        write("No issues detected.\n\n");
        return;
    }

    std::string sentence = "The following " + str::lower(category) + " issues were detected:";
    if (category == "INFORMATIONAL")
        sentence = "The following additional information was detected:";
    else if (category == "ERROR")
        sentence = std::string(version::product_name) +
                   " encountered the following errors during execution:";
    write(str::word_wrap(sentence + "\n", data_.width, ""));

    const std::set<std::string> groups = category_map_.GetSubclusters();
    if (groups.size() == 1)
        PrintIssues(category, *groups.begin(), "  ");
    else if (data_.default_subcluster_only)
        PrintSubclusters(category);
    else
        PrintNodeGroups(category);
}

void CategoryPrinting::PrintSubclusters(const std::string& category) const {
    const std::set<std::string> subclusters = category_map_.GetSubclusters();
    for (const std::string& subcluster : subclusters)
        if (subcluster != DEFAULT_CLUSTER)
            PrintGroup(category, subcluster, "Subcluster \"" + subcluster + "\"");
    if (subclusters.contains(DEFAULT_CLUSTER))
        PrintGroup(category, DEFAULT_CLUSTER, "Remaining Nodes");
}

void CategoryPrinting::PrintNodeGroups(const std::string& category) const {
    const std::set<std::string> names = category_map_.GetSubclusters();
    std::vector<std::string> groups(names.begin(), names.end());
    // The groups that the system adds, "All" and "All-except-...", come last.
    std::ranges::stable_partition(
        groups, [](const std::string& group) { return group.find("All") == std::string::npos; });
    for (const std::string& group : groups)
        PrintGroup(category, group, "Group \"" + group + "\"");
}

void CategoryPrinting::PrintGroup(const std::string& category, const std::string& subcluster,
                                  const std::string& label) const {
    PrintHeader(label, subcluster, "  ");
    PrintIssues(category, subcluster, "    ");
}

void CategoryPrinting::PrintHeader(const std::string& label, const std::string& subcluster,
                                   const std::string& indent) const {
    std::string header = indent + label + ":";
    // The nodes of node groups have a section of their own.
    if (data_.default_subcluster_only)
        header += " " + StringInterface::get_node_string_merge(
                            category_map_.GetNodesInSubcluster(subcluster));
    write(str::word_wrap(header + "\n", data_.width, indent));
}

void CategoryPrinting::PrintIssues(const std::string& category, const std::string& subcluster,
                                   const std::string& indent) const {
    const issue_list& issues = category_map_.GetIssuesByCategory(category, subcluster);
    if (issues.empty()) {
        write(indent + "No issues detected.\n\n");
        return;
    }
    for (std::size_t i = 0; i < issues.size(); ++i) {
        const std::string prefix = indent + item_number(i + 1, issues.size());
        if (detailed_)
            PrintIssueLong(*issues[i], prefix);
        else
            PrintIssue(*issues[i], prefix);
    }
    newline();
}

void CategoryPrinting::PrintIssue(const CollapsedAnalysisOutput& issue,
                                  const std::string& prefix) const {
    const std::string& text =
        issue.first().short_message.empty() ? issue.get_message() : issue.first().short_message;
    const std::string indent(prefix.size(), ' ');
    write(str::word_wrap(prefix + StringInterface::remove_endl(text) + "\n", data_.width, indent));
    const std::string nodes =
        issue.nodes.empty() ? indent + "  0 node: \n" : issue.get_long_node_string(indent + "  ");
    write(str::column_wrap(nodes, data_.width, indent + "  ", ':', false));
}

void CategoryPrinting::PrintIssueLong(const CollapsedAnalysisOutput& issue,
                                      const std::string& prefix) const {
    const bool tabular = issue.is_table && issue.table.IsValid() && !issue.table.empty();
    const std::string id =
        tabular ? UtilityFunctions::get_usable_id(issue.get_id()) : issue.get_id();
    const std::string indent(prefix.size() + 2, ' ');
    write(str::column_wrap(prefix + id + "\n", data_.width, indent, ':', false));
    write(str::column_wrap(
        issue.get_message_string(indent) + with_whole_commands(issue.get_remedy_string(indent)) +
            issue.get_long_node_string(indent) + issue.get_fwd_string(indent, "Test") +
            (tabular ? indent + "Details: \n" : ""),
        data_.width, indent, ':', false));
    if (tabular)
        for (const std::string& row : issue.table.GetTableStrings())
            write(indent + "  " + row + "\n");
}

} // namespace gorv::postprocessor
