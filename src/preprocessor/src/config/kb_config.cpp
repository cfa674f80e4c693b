// Expected values of the knowledge base, such as a clock rate for each model.
#include "pimmet/xml.h"
#include "preprocessor/config_parser.h"
#include "trindle/log.h"

namespace gorv::preproc {

namespace {

using log::ErrorLog;

// False when a slot has no value.
bool read_slots(const xmlNode* record_class, const std::string& path,
                templates::Attributes_Map_Type& slots) {
    for (const xmlNode* element : xml::elements(record_class)) {
        const std::string name = xml::char_to_str(element->name), slot = "expected-" + name;
        std::string value;
        if (!xml::get_txt(element, value)) {
            ErrorLog(log::ERROR) << "XML validation failed: <" << name
                                 << "> tag cannot be empty in:" << path;
            return false;
        }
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
            if (!read_slots(element, path, solution.slots))
                return 1;
            config.post_opts.expected_data[solution.name] = solution;
        }
    }
    return 0;
}

} // namespace gorv::preproc
