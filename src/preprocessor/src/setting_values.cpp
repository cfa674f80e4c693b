#include "setting_values.h"

#include "pimmet/xml.h"
#include "trindle/files.h"

#include <libxml/xpath.h>

#include <cmath>
#include <filesystem>

namespace gorv::preproc {

bool read_seconds(const xmlNode* element, std::time_t& seconds) {
    const double number = xmlXPathCastNodeToNumber(const_cast<xmlNode*>(element));
    if (!(std::abs(number) < 1e18)) // so also for NaN
        return false;
    seconds = std::time_t(number);
    return true;
}

std::string place_of(const xmlNode* element) {
    const xmlChar* file = element->doc ? element->doc->URL : nullptr;
    return (file ? xml::char_to_str(file) : "") + ":" + std::to_string(xmlGetLineNo(element)) +
           ": ";
}

void name_unknown_attributes(const xmlNode* element, const std::set<std::string>& known) {
    for (const auto& [name, value] : xml::get_attrs(element))
        if (!known.contains(name))
            log::ErrorLog(log::WARNING)
                << place_of(element) << "Unknown attribute " << name << " of <"
                << xml::char_to_str(element->name) << ">. It has no effect.";
}

std::string real_path(const std::string& path) {
    std::error_code error;
    return std::filesystem::exists(path, error) ? fs::abspath(path) : path;
}

} // namespace gorv::preproc
