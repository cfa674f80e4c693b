#include "model/version.h"
#include "postprocessor/category_map.h"
#include "postprocessor/print.h"
#include "postprocessor/string_interface.h"
#include "postprocessor/utility_functions.h"
#include "trindle/classic_locale.h"
#include "trindle/files.h"
#include "trindle/strings.h"
#include "trindle/wrap.h"

#include <algorithm>
#include <array>
#include <ctime>
#include <iomanip>
#include <iostream>

namespace gorv::postprocessor {

namespace {

// "Febuary" is what stored reports say, and what scripts that read them know.
const std::array<std::string, 12> month_names = {"January",   "Febuary", "March",    "April",
                                                 "May",       "June",    "July",     "August",
                                                 "September", "October", "November", "December"};

// "2 diagnoses,", "1 observation)"
std::string counted(int count, const std::string& one, const std::string& several) {
    return std::to_string(count) + " " + (count == 1 ? one : several);
}

std::string validation(const Fwd& fwd) {
    return fwd.has_passed() ? "PASS" : "FAIL";
}

// "3 (1 diagnosis, 2 observations)"
std::string issue_total(const PostprocessorExtensionData& data, bool fails) {
    const int diagnoses = data.issue_counts.at(count_key(fails, Type::DIAGNOSIS));
    const int observations = data.issue_counts.at(count_key(fails, Type::OBSERVATION));
    std::string text = std::to_string(data.count_issues(fails));
    if (diagnoses + observations > 0)
        text += " (" + counted(diagnoses, "diagnosis, ", "diagnoses, ") +
                counted(observations, "observation)", "observations)");
    return text;
}

// The counts of each band that fails the run, or of the others.
void PrintIssueCount(const PostprocessorExtensionData& data, bool fails) {
    const std::string gap(5, ' ');
    std::string text;
    for (const SeverityBand& band : severity_bands()) {
        if (band.fails(data.fail_level) != fails)
            continue;
        const int diagnoses = int(data.issues(band, Type::DIAGNOSIS).size());
        const int observations = int(data.issues(band, Type::OBSERVATION).size());
        text += std::to_string(diagnoses + observations) + " " + str::upper(band.name);
        if (diagnoses + observations > 0)
            text += gap + "(" + counted(diagnoses, "diagnosis,", "diagnoses,") + gap +
                    counted(observations, "observation)", "observations)");
        text += "\n";
    }
    write(str::space_wrap(text, data.width, ""));
}

bool check_counts(const PostprocessorExtensionData& data) {
    for (bool fails : {true, false}) {
        if (!data.issue_counts.contains(count_key(fails, Type::DIAGNOSIS)) ||
            !data.issue_counts.contains(count_key(fails, Type::OBSERVATION))) {
            std::cerr << "Error finding issues that "
                      << (fails ? "contributed" : "did not contribute") << " to FAIL.\n";
            return false;
        }
    }
    return true;
}

void print_skipped(const PostprocessorExtensionData& data) {
    const auto skipped = std::ranges::count_if(data.fwd_attributes->fwds,
                                               [](const auto& fwd) { return fwd.second->skipped; });
    if (skipped > 0)
        write(str::word_wrap(
            "Total number of framework definition(s) skipped : " + std::to_string(skipped) + "\n\n",
            data.width, ""));
}

void print_failing(const PostprocessorExtensionData& data) {
    std::string text =
        "Total number of issues contributing to FAIL: " + issue_total(data, true) + "\n";
    if (data.fail_level_given)
        text += "FAIL Level: " + StringInterface::get_severity_string(data.fail_level) + "\n";
    write(str::column_wrap(text, data.width, "", ':', false));
    if (data.node_filter->empty() && data.count_issues(true) > 0) {
        PrintIssueCount(data, true);
        write("\n\n");
    } else if (data.fail_level_given) {
        newline();
    }
}

void print_others(const PostprocessorExtensionData& data) {
    write(str::column_wrap("Total number of other issues: " + issue_total(data, false) + "\n",
                           data.width, "", ':', false));
    const bool others = data.count_issues(false) > 0;
    if (others)
        PrintIssueCount(data, false);
    if (data.suppressed_count == 0)
        return;

    write(others ? "\n\n" : "\n");
    write(str::word_wrap(
        "Total number of issues not shown (suppressed): " + std::to_string(data.suppressed_count) +
            "\nIssues can be suppressed in " + fs::abspath(data.configfile),
        data.width, ""));
}

} // namespace

std::vector<std::pair<std::string, std::string>>
UtilityFunctions::get_validation(const std::vector<std::shared_ptr<FwdNode>>& definitions) {
    std::vector<std::pair<std::string, std::string>> results;
    for (const auto& node : definitions)
        if (!node->fwd->custom_result.empty())
            results.emplace_back(node->fwd->custom_result, validation(*node->fwd));
    return results;
}

void UtilityFunctions::print_validation(const PostprocessorExtensionData& data) {
    std::string results;
    for (const auto& [path, fwd] : data.fwd_attributes->fwds)
        if (!fwd->custom_result.empty())
            results += fwd->custom_result + ": " + validation(*fwd) + "\n\n";
    if (results.empty())
        return;
    write(str::word_wrap("Solution Validation Results\n" + results, data.width, ""));
    rule(data.width);
}

int UtilityFunctions::Summarize(const PostprocessorExtensionData& data) {
    const std::string result = data.passed ? "PASS" : "FAIL";
    const std::string warning = CategoryMap(data, false).GetWarningString();
    write(str::word_wrap("Overall Result: " + result + "\n" + warning + "\n", data.width, ""));
    print_nodes(data);
    if (!check_counts(data))
        return 1;
    print_skipped(data);
    print_failing(data);
    print_others(data);
    newline();
    rule(data.width);
    return 0;
}

std::string UtilityFunctions::filter_note(const PostprocessorExtensionData& data) {
    if (data.node_filter->empty())
        return "";
    return "NOTE:  All output is being filtered to show only the results of the following nodes: "
           " " +
           str::vect_to_str(*data.node_filter, " ") + "\n";
}

void UtilityFunctions::print_nodes(const PostprocessorExtensionData& data) {
    if (!data.nodes)
        return;
    std::string text =
        "Nodes tested: " +
        StringInterface::get_node_string_merge({data.nodes->begin(), data.nodes->end()}) + "\n";
    if (data.node_filter->empty() && !data.passed && data.issue_nodes)
        text += "Nodes with issues found: " + StringInterface::GetNodeStringSet(*data.issue_nodes) +
                "\n";
    write(str::column_wrap(text, data.width, "", ':', false));
    newline();
}

void UtilityFunctions::PrintEnd(const PostprocessorExtensionData& data) {
    rule(data.width);
    write(str::word_wrap(std::string(version::product_name) + " " + version::product + "\n",
                         data.width, ""));

    if (std::tm time{}; gmtime_r(&data.run_time, &time)) {
        TextStream text;
        text << std::put_time(&time, "%H:%M:%S ") << month_names[time.tm_mon] << " " << time.tm_mday
             << " " << time.tm_year + 1900 << " UTC\n";
        write(str::word_wrap(text.str(), data.width, ""));
    }
    if (!data.nodefile.empty())
        write("Nodefile used: " + data.nodefile + "\n");

    std::string databases = "Databases used: ";
    for (const std::string& database : data.databases)
        databases += str::strip(database, "\"") + ", ";
    write(str::word_wrap(str::rstrip(databases, ", "), data.width, ""));
    newline();
}

} // namespace gorv::postprocessor
