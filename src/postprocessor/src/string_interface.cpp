#include "postprocessor/string_interface.h"

#include "model/severity.h"
#include "trindle/hosts.h"
#include "trindle/strings.h"

#include <algorithm>

namespace gorv::postprocessor {

std::string StringInterface::get_node_string_merge(const std::vector<std::string>& names) {
    // A single name stands as it is, whatever a host list would make of it.
    return names.size() == 1 ? names.front() : TokenizedHost::get_merged_hosts(names);
}

std::string StringInterface::GetNodeStringSet(const std::set<std::string>& names) {
    return get_node_string_merge({names.begin(), names.end()});
}

std::string StringInterface::get_node_string(const std::vector<std::vector<std::string>>& lists) {
    std::vector<std::string> all;
    std::string text;
    for (std::size_t i = 0; i < lists.size(); ++i) {
        if (lists[i].empty())
            continue;
        all.insert(all.end(), lists[i].begin(), lists[i].end());
        text += "(" + get_node_string_merge(lists[i]) + ")" + (i + 1 < lists.size() ? ", " : "");
    }
    const bool several =
        std::ranges::any_of(lists, [](const auto& list) { return list.size() > 1; });
    return several ? text : get_node_string_merge(all);
}

std::string StringInterface::get_severity_string(int severity) {
    const SeverityBand* band = find_band(severity);
    return band ? str::upper(band->name) : "";
}

std::string StringInterface::get_short_name(const std::string& path) {
    std::string name = str::remove_path(path);
    if (const std::size_t ending = name.rfind(".xml"); ending != std::string::npos)
        name.erase(ending, 4);
    return name;
}

std::string StringInterface::remove_endl(std::string text) {
    std::erase(text, '\n');
    return text;
}

} // namespace gorv::postprocessor
