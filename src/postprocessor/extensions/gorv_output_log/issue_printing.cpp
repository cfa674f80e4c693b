#include "issue_printing.h"

#include "postprocessor/print.h"
#include "postprocessor/string_interface.h"
#include "postprocessor/utility_functions.h"
#include "trindle/strings.h"
#include "trindle/wrap.h"

using namespace gorv::postprocessor;
namespace str = gorv::str;

namespace gorv_output_log {

void IssuePrinting::PrintOutput(const CollapsedAnalysisOutput& issue,
                                const PostprocessorExtensionData& data, const std::string& number) {
    const std::string indent(number.size(), ' ');
    write(str::word_wrap(number + issue.get_id() + " (appears on " +
                             std::to_string(issue.nodes.size()) + " node" +
                             (issue.nodes.size() == 1 ? "" : "s") + ")\n",
                         data.width, indent));

    std::string text = issue.get_message_string(indent) +
                       with_whole_commands(issue.get_remedy_string(indent)) + indent +
                       "Nodes: " + nodes_text(issue) + "\n" + indent +
                       "Category: " + issue.get_category() + "\n";
    if (const std::string links = links_text(issue, false); !links.empty())
        text += indent + links_label(issue) + ": " + links + "\n";
    text += issue.get_fwd_string(indent, "Framework Definition");
    const std::vector<int>& rows = issue.get_row_id();
    if ((data.log_level == "info" || data.log_level == "debug") && !rows.empty())
        text += indent + "Database Row IDs: " + str::int_vect_to_str(rows, ",") + "\n";
    write(str::column_wrap(text, data.width, indent, ':', false));
}

std::string IssuePrinting::nodes_text(const CollapsedAnalysisOutput& issue) {
    std::vector<std::vector<std::string>> lists;
    for (const auto& finding : issue.outputs)
        lists.push_back(finding->nodes);
    return StringInterface::get_node_string(lists);
}

std::string IssuePrinting::links_label(const CollapsedAnalysisOutput& issue) {
    return issue.type == Type::DIAGNOSIS ? "Based on Observations" : "Diagnoses";
}

std::string IssuePrinting::links_text(const CollapsedAnalysisOutput& issue, bool with_sub_ids) {
    const auto linked =
        issue.related.find(issue.type == Type::DIAGNOSIS ? Type::DIAGNOSED_SIGN : Type::DIAGNOSIS);
    if (linked == issue.related.end())
        return "";
    std::set<std::string> ids;
    for (const std::string& id : linked->second)
        ids.insert(with_sub_ids ? id : UtilityFunctions::get_usable_id(id));
    return str::vect_to_str({ids.begin(), ids.end()}, ", ");
}

} // namespace gorv_output_log
