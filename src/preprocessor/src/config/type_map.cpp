// The types of slots that get their value as a text.
#include "pimmet/xml.h"
#include "preprocessor/config_parser.h"
#include "trindle/log.h"

#include <algorithm>
#include <stdexcept>

namespace gorv::preproc {

namespace {

using log::ErrorLog;

bool read_type(const xmlNode* element, PostprocessorOptions& options) {
    std::string name, type, data_type;
    xml::get_txt(element, name);
    xml::get_attr(element, "type", type);
    const bool has_data_type = xml::get_attr(element, "data_type", data_type);
    const bool is_multi = type == "MULTI";
    if (is_multi && data_type == "MULTI") {
        ErrorLog(log::ERROR) << "MULTI is not allowed as a data_type. Allowed values are: "
                                "LONG/long, DOUBLE/double, STRING/string, SYMBOL/symbol.";
        return false;
    }
    if (is_multi && !has_data_type) {
        ErrorLog(log::ERROR) << "MULTI type has to be associated with a data type. "
                                "Please define the data_type attribute for: "
                             << name;
        return false;
    }
    options.CLIPS_type_map[name] = xml::get_mapped_type(name, type);
    if (is_multi)
        options.CLIPS_data_type_map[name] = xml::get_mapped_type(name, data_type);
    return true;
}

} // namespace

int ConfigParser::parse_type_map(Config& config, const std::string& path,
                                 const std::string& schema) {
    const xml::File file(path, schema);
    if (!file) {
        ErrorLog(log::ERROR) << "Could not validate the xml file:" << path;
        return 1;
    }
    try {
        if (std::ranges::all_of(xml::elements(file.root()), [&](const xmlNode* element) {
                return read_type(element, config.post_opts);
            }))
            return 0;
    } catch (const std::invalid_argument& error) {
        ErrorLog(log::ERROR) << error.what();
    }
    ErrorLog(log::ERROR) << "These types of slots can't be used: " << path;
    return 1;
}

} // namespace gorv::preproc
