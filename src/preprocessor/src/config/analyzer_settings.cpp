#include "config/analyzer_settings.h"

#include "pimmet/xml.h"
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

// What is no number is 0, which matches every finding.
int number(const xmlNode* element, const char* name) {
    try {
        return std::stoi(xml::get_str(element, name, "0"));
    } catch (const std::logic_error&) {
        return 0;
    }
}

void parse_xml_suppressions(const xmlNode* parent, std::vector<Suppression>& suppressions) {
    for (const xmlNode* element : xml::get_child_nodes(parent, "suppress"))
        suppressions.push_back({number(element, "confidence"), xml::get_str(element, "id", ""),
                                xml::get_str(element, "node_id", ""), number(element, "severity")});
}

} // namespace

void parse_tag_config(const xmlNode* analyzer, Config& config) {
    const xmlNode* parameters = xml::get_child_node(analyzer, "config");
    if (!parameters)
        return;
    std::vector<ConfigParam> from_file;
    parse_xml_config(parameters, from_file);
    // Of equal names the last one counts: the file's beats the command line's, but not that of
    // an embedding program.
    auto& all = config.layer_config.config_params;
    all.insert(config.common_opts.api_ctrl_enabled ? all.begin() : all.end(), from_file.begin(),
               from_file.end());
    parse_xml_suppressions(xml::get_child_node(analyzer, "suppressions"),
                           config.a_opts.suppressions);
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
