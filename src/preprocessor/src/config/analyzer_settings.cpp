#include "config/analyzer_settings.h"

#include "pimmet/nodelist.h"
#include "pimmet/xml.h"
#include "setting_values.h"
#include "trindle/strings.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <limits>
#include <stdexcept>

namespace gorv::preproc {

namespace {

// A parameter has a text or a list of entries; an empty one doesn't count.
void add_parameter(const xmlNode* element, const std::string& module,
                   std::vector<ConfigParam>& parameters) {
    std::vector<std::string> values = xml::get_str_list(element, "entry");
    std::string text;
    if (xml::get_num_element_children(element) == 0) {
        if (!xml::get_txt(element, text))
            return;
        values.push_back(text);
    }
    parameters.push_back({module, "", "", xml::char_to_str(element->name), values});
}

void parse_xml_config(const xmlNode* config, std::vector<ConfigParam>& parameters) {
    for (const xmlNode* element : xml::elements(config)) {
        const auto children = xml::elements(element);
        if (children.empty() || xml::get_child_node(element, "entry"))
            add_parameter(element, "", parameters);
        else
            for (const xmlNode* child : children)
                add_parameter(child, xml::char_to_str(element->name), parameters);
    }
}

std::uint32_t seconds_of(std::uint64_t days) {
    constexpr std::uint32_t day = 86400, most = std::numeric_limits<std::uint32_t>::max();
    return days > most / day ? most : std::uint32_t(days * day);
}

std::uint64_t read_days(const std::string& text) {
    const std::string number = str::stripws(text);
    std::uint64_t days = 0;
    if (std::from_chars(number.data(), number.data() + number.size(), days).ec != std::errc())
        throw std::invalid_argument("Invalid value specified for data-age-threshold: " + text);
    return days;
}

// From 0 to 100. A misspelt one mustn't hide more than it says.
int percentage(const xmlNode* element, const char* name, int without) {
    const std::string text = str::stripws(xml::get_str(element, name, ""));
    if (text.empty())
        return without;
    int number = -1;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data(), end, number).ptr != end || number < 0 || number > 100)
        throw std::invalid_argument("Invalid " + std::string(name) +
                                    " of a finding to suppress: " + text);
    return number;
}

// Also by the name of its band.
int severity(const xmlNode* element) {
    const std::string text = str::stripws(xml::get_str(element, "severity", ""));
    const auto band = util::SEVERITY_LEVELS.find(text);
    return band == util::SEVERITY_LEVELS.end() ? percentage(element, "severity", -1)
                                               : std::get<0>(band->second);
}

// A list of nodes, as reports show it, would fit none.
std::string node_name(const xmlNode* element) {
    const std::string name = str::stripws(xml::get_str(element, "node_id", ""));
    if (!name.empty() && !node::Nodelist::hostname_valid(name))
        throw std::invalid_argument("The node_id of a finding to suppress is no node's name: " +
                                    name);
    return name;
}

void parse_xml_suppressions(const xmlNode* parent, std::vector<Suppression>& suppressions) {
    for (const xmlNode* element : xml::get_child_nodes(parent, "suppress"))
        try {
            suppressions.push_back({percentage(element, "confidence", 0),
                                    str::stripws(xml::get_str(element, "id", "")),
                                    node_name(element), severity(element)});
        } catch (const std::invalid_argument& mistake) {
            log::ErrorLog(log::ERROR)
                << place_of(element) << mistake.what() << ". So this <suppress> hides nothing.";
        }
}

} // namespace

void parse_tag_config(const xmlNode* analyzer, Config& config) {
    const xmlNode* parameters = xml::get_child_node(analyzer, "config");
    const xmlNode* suppressions = xml::get_child_node(analyzer, "suppressions");
    if (!parameters) {
        if (!xml::elements(suppressions).empty())
            log::ErrorLog(log::ERROR) << place_of(suppressions)
                                      << "The suppressions don't count without a <config> "
                                         "element, which may be empty.";
        return;
    }
    std::vector<ConfigParam> from_file;
    parse_xml_config(parameters, from_file);
    // Of equal names the last one counts: the file's beats the command line's, but not that of
    // an embedding program.
    auto& all = config.layer_config.config_params;
    all.insert(config.common_opts.api_ctrl_enabled ? all.begin() : all.end(), from_file.begin(),
               from_file.end());
    parse_xml_suppressions(suppressions, config.a_opts.suppressions);
}

void settle_data_age(Config& config) {
    std::uint32_t& age = config.a_opts.data_age_threshold;
    age = seconds_of(AnalyzeOptions().data_age_threshold);
    for (ConfigParam& parameter : config.layer_config.config_params)
        if (parameter.key == "data-age-threshold" && !parameter.values.empty()) {
            age = seconds_of(read_days(parameter.values.front()));
            parameter.values.front() = std::to_string(age);
        }
}

} // namespace gorv::preproc
