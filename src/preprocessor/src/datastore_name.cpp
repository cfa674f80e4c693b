#include "datastore_name.h"

#include "keeve/datastore.h"

#include <locale>
#include <regex>

namespace gorv::preproc {

std::string datastore_name(const datastore::DataStoreConfig& config) {
    if (config.type == datastore::DatabaseType::SQLITE) {
        std::string path;
        bool read_only = false;
        parse_sqlite_params(config.source_parameters, path, read_only);
        return path;
    }
    // A value in braces may hold any character; a brace of its own is doubled.
    static const std::regex password = [] {
        std::regex pattern;
        pattern.imbue(std::locale::classic()); // in others the large i may be no I
        return pattern.assign(R"((\b(?:pwd|password)\s*=\s*)(\{(?:[^}]|\}\})*\}?|[^;]*))",
                              std::regex::icase);
    }();
    return std::regex_replace(config.source_parameters, password, "$1***");
}

} // namespace gorv::preproc
