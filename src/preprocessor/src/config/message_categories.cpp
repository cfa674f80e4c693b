// Under which heading a finding is reported.
#include "pimmet/xml.h"
#include "preprocessor/config_parser.h"
#include "trindle/log.h"
#include "trindle/strings.h"

namespace gorv::preproc {

int ConfigParser::parse_tag_message_schema(Config& config, const std::string& schema) {
    for (const std::string& path : config.post_opts.message_schema_configs) {
        const xml::File file(path, schema);
        if (!file) {
            log::ErrorLog(log::ERROR) << "Could not validate the xml file:" << path;
            return 1;
        }
        for (const xmlNode* element : xml::elements(file.root())) {
            std::string category;
            xml::get_attr(element, "name", category);
            category = str::upper(str::stripws(category));
            if (category.empty())
                category = "FUNCTIONALITY";
            config.post_opts.message_categories.insert(category);
            for (const std::string& id : xml::get_str_list(element, "message_id"))
                config.a_opts.message_category_map[id] = category;
        }
    }
    return 0;
}

} // namespace gorv::preproc
