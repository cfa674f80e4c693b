// What stands before the categories of the category report.
#include "postprocessor/category_printing.h"
#include "postprocessor/print.h"
#include "postprocessor/string_interface.h"
#include "postprocessor/subcluster_printing.h"
#include "postprocessor/utility_functions.h"
#include "trindle/strings.h"
#include "trindle/wrap.h"

namespace gorv::postprocessor {

namespace {

// "alpha" of "alpha.site"
std::string short_host_name(const std::string& name) {
    return name.substr(0, name.find('.'));
}

// The nodes that issues name, one an entry. A name that also occurs with its domain
// is left out.
std::set<std::string> single_names(const std::set<std::string>& entries) {
    std::set<std::string> names;
    for (const std::string& entry : entries)
        for (const std::string& name : str::split(entry, ','))
            names.insert(str::stripws(name));
    std::set<std::string> with_domain;
    for (const std::string& name : names)
        if (name.find('.') != std::string::npos)
            with_domain.insert(short_host_name(name));
    std::erase_if(names, [&](const std::string& name) { return with_domain.contains(name); });
    return names;
}

} // namespace

CategoryPrinting::CategoryPrinting(const PostprocessorExtensionData& data, bool detailed)
    : data_(data), category_map_(data, detailed), detailed_(detailed) {}

void CategoryPrinting::PrintReport() const {
    PrintSummary();
    PrintValidation();
    PrintNodes();
    SubclusterPrinting::PrintNodeGroups(data_);
    PrintCategories();
}

void CategoryPrinting::PrintSummary() const {
    std::string text = "SUMMARY\n" + UtilityFunctions::filter_note(data_);
    if (!data_.cmdline.empty())
        text += "  Command-line: " + data_.cmdline + "\n";
    text += "  Tests Run: " + data_.tests_run() + "\n";

    if (const std::string warning = category_map_.GetWarningString(); !warning.empty())
        text += "  " + warning;
    text += category_map_.GetOverallResultString() + "\n";
    write(str::column_wrap(text, data_.width, "  ", ':', false));
    rule(data_.width);
}

void CategoryPrinting::PrintValidation() const {
    std::string passed, failed;
    for (const auto& [name, result] :
         UtilityFunctions::get_validation(data_.fwd_attributes->fwd_roots))
        (result == "PASS" ? passed : failed) += "  " + name + "\n";
    if (passed.empty() && failed.empty())
        return;
    write(str::word_wrap((passed.empty() ? "" : "VALIDATION PASSED\n" + passed) +
                             (failed.empty() ? "" : "VALIDATION FAILED\n" + failed),
                         data_.width, ""));
    rule(data_.width);
}

void CategoryPrinting::PrintNodes() const {
    const std::set<std::string> issue = single_names(category_map_.GetIssueNodes());
    std::set<std::string> issue_short;
    for (const std::string& name : issue)
        issue_short.insert(short_host_name(name));

    // Tests and findings may name a node with or without its domain.
    std::set<std::string> unknown = category_map_.GetNodesByCategory("ERROR");
    unknown.insert(data_.nodes_without_results.begin(), data_.nodes_without_results.end());
    std::set<std::string> tested, no_issue, missing_data;
    for (const Node& node : *data_.nodes) {
        tested.insert(node.name);
        if (!issue.contains(node.name) && !issue.contains(short_host_name(node.name)) &&
            !issue_short.contains(node.name))
            (unknown.contains(node.name) ? missing_data : no_issue).insert(node.name);
    }

    const std::vector<std::string> counts =
        str::AlignRight({std::to_string(tested.size()), std::to_string(no_issue.size()),
                         std::to_string(issue.size()), std::to_string(missing_data.size())},
                        "");
    const auto line = [](const std::string& count, const std::set<std::string>& nodes,
                         const std::string& what) {
        return count + (nodes.size() == 1 ? " node " : " nodes ") + what + ": " +
               StringInterface::GetNodeStringSet(nodes) + "\n";
    };
    std::string text = line(counts[0], tested, "tested");
    if (data_.node_filter->empty())
        text += line(counts[1], no_issue, "with no issues") +
                line(counts[2], issue, "with issues") +
                (missing_data.empty() ? "" : line(counts[3], missing_data, "with missing data"));
    write(str::column_wrap(text, data_.width, "", ':', false));
    rule(data_.width);
}

} // namespace gorv::postprocessor
