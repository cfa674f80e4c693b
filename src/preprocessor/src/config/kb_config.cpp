// Expected values of the knowledge base, such as a clock rate for each model.
#include "pimmet/xml.h"
#include "preprocessor/config_parser.h"
#include "setting_values.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <set>
#include <stdexcept>

namespace gorv::preproc {

namespace {

using log::ErrorLog;
using templates::DataPt_TYPES;

bool is_number(const std::string& text, DataPt_TYPES type) try {
    const std::string number = str::stripws(text);
    std::size_t used = 0;
    type == DataPt_TYPES::TYPE_LONG ? std::stol(number, &used) : std::stod(number, &used);
    return used == number.size();
} catch (const std::logic_error&) {
    return false;
}

// Rules compare numbers only with a value that is one and has the type of one.
void check_type(const xmlNode* element, const std::string& value,
                const PostprocessorOptions& options) {
    const std::string name = xml::char_to_str(element->name);
    auto type = options.CLIPS_type_map.find("expected-" + name);
    if (type == options.CLIPS_type_map.end())
        type = options.CLIPS_type_map.find(name);
    if (type == options.CLIPS_type_map.end()) {
        if (is_number(value, DataPt_TYPES::TYPE_DOUBLE))
            ErrorLog(log::WARNING) << place_of(element) << "The expected " << name
                                   << " is no number for the rules, as CLIPS_type_map.xml has no "
                                      "type for it.";
        return;
    }
    DataPt_TYPES wanted = type->second;
    if (wanted == DataPt_TYPES::TYPE_MULTI)
        wanted = options.CLIPS_data_type_map.at(type->first);
    if ((wanted == DataPt_TYPES::TYPE_LONG || wanted == DataPt_TYPES::TYPE_DOUBLE) &&
        !is_number(value, wanted))
        ErrorLog(log::WARNING) << place_of(element) << "The expected " << name << " is no "
                               << (wanted == DataPt_TYPES::TYPE_LONG ? "whole " : "")
                               << "number: " << value;
}

// False when a slot has no value.
bool read_slots(const xmlNode* record_class, const std::string& path,
                const PostprocessorOptions& options, templates::Attributes_Map_Type& slots) {
    for (const xmlNode* element : xml::elements(record_class)) {
        const std::string name = xml::char_to_str(element->name), slot = "expected-" + name;
        std::string value;
        xml::get_txt(element, value);
        value = str::stripws(value);
        if (value.empty()) {
            ErrorLog(log::ERROR) << "XML validation failed: <" << name
                                 << "> tag cannot be empty in:" << path;
            return false;
        }
        check_type(element, value, options);
        const auto qualifiers = xml::get_attrs(element);
        if (qualifiers.empty())
            slots[slot]["default"].emplace_back("default", value);
        for (const auto& [qualifier, qualifier_value] : qualifiers)
            if (!qualifier_value.empty())
                slots[slot][qualifier].emplace_back(qualifier_value, value);
    }
    return true;
}

} // namespace

int ConfigParser::parse_kb_config(Config& config, const std::string& schema) {
    std::set<std::string> classes;
    for (const std::string& path : config.a_opts.kb_configs) {
        ErrorLog(log::DEBUG) << "Kb config file: " << path;
        const xml::File file(path, schema);
        if (!file) {
            ErrorLog(log::ERROR) << "Failed to open and validate xml " << path;
            return 1;
        }
        for (const xmlNode* element : xml::elements(file.root())) {
            Solution solution;
            solution.name = xml::char_to_str(element->name);
            if (!classes.insert(solution.name).second)
                ErrorLog(log::WARNING) << place_of(element) << "The class " << solution.name
                                       << " stands here again. Only the last one counts.";
            if (!read_slots(element, path, config.post_opts, solution.slots))
                return 1;
            config.post_opts.expected_data[solution.name] = solution;
        }
    }
    return 0;
}

} // namespace gorv::preproc
