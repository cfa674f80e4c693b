#include "postprocessor/collapsed_issue.h"

#include "postprocessor/string_interface.h"
#include "trindle/strings.h"

#include <algorithm>

namespace gorv::postprocessor {

namespace {

std::string labelled(const std::string& prefix, const std::string& label, const std::string& text) {
    return text.empty() ? "" : prefix + label + ": " + StringInterface::remove_endl(text) + "\n";
}

} // namespace

void CollapsedAnalysisOutput::append(const std::shared_ptr<AnalysisOutput>& output) {
    outputs.push_back(output);
    nodes.insert(output->nodes.begin(), output->nodes.end());
}

const AnalysisOutput& CollapsedAnalysisOutput::first() const {
    static const AnalysisOutput none;
    return outputs.empty() ? none : *outputs.front();
}

int CollapsedAnalysisOutput::get_severity() const {
    int highest = 0;
    for (const auto& finding : outputs)
        highest = std::max(highest, finding->severity);
    return highest;
}

std::vector<std::string> CollapsedAnalysisOutput::get_nodes() const {
    std::vector<std::string> names;
    for (const auto& finding : outputs)
        names.insert(names.end(), finding->nodes.begin(), finding->nodes.end());
    return names;
}

std::string CollapsedAnalysisOutput::get_message_string(const std::string& prefix) const {
    return labelled(prefix, "Message", get_message());
}

std::string CollapsedAnalysisOutput::get_remedy_string(const std::string& prefix) const {
    return labelled(prefix, "Remedy", first().remedy);
}

std::string CollapsedAnalysisOutput::get_long_node_string(const std::string& prefix) const {
    const std::string label =
        std::to_string(nodes.size()) + " node" + (nodes.size() > 1 ? "s" : "");
    return labelled(prefix, label, StringInterface::GetNodeStringSet(nodes));
}

std::string CollapsedAnalysisOutput::get_fwd_string(const std::string& prefix,
                                                    const std::string& label) const {
    std::vector<std::string> names;
    for (const std::string& path : fwd_paths)
        names.push_back(StringInterface::get_short_name(path));
    return labelled(prefix, label + (names.size() == 1 ? "" : "s"), str::vect_to_str(names, ", "));
}

} // namespace gorv::postprocessor
