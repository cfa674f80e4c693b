#include "datastore_name.h"

#include "keeve/datastore.h"
#include "trindle/strings.h"

#include <algorithm>
#include <cctype>
#include <string>

namespace gorv::preproc {

namespace {

const char* const blanks = " \t\r\n";

// Where the value of "PWD = value" or "password = value" begins, when such a name stands here.
std::size_t password_at(const std::string& lower, std::size_t at) {
    if (at > 0 && (std::isalnum(static_cast<unsigned char>(lower[at - 1])) || lower[at - 1] == '_'))
        return lower.npos;
    for (const std::string name : {"pwd", "password"})
        if (lower.compare(at, name.size(), name) == 0) {
            const std::size_t sign = lower.find_first_not_of(blanks, at + name.size());
            if (sign != lower.npos && lower[sign] == '=')
                return std::min(lower.find_first_not_of(blanks, sign + 1), lower.size());
        }
    return lower.npos;
}

// A value in braces may hold any character; a brace of its own is doubled.
std::size_t end_of_value(const std::string& text, std::size_t begin) {
    if (text[begin] != '{')
        return std::min(text.find(';', begin), text.size());
    std::size_t end = text.find('}', begin);
    while (end != text.npos && text[end + 1] == '}')
        end = text.find('}', end + 2);
    return end == text.npos ? text.size() : end + 1;
}

} // namespace

std::string datastore_name(const datastore::DataStoreConfig& config) {
    if (config.type == datastore::DatabaseType::SQLITE) {
        std::string path;
        bool read_only = false;
        parse_sqlite_params(config.source_parameters, path, read_only);
        return path;
    }
    const std::string& text = config.source_parameters;
    const std::string lower = str::lower(text);
    std::string shown;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t password = password_at(lower, at);
        if (password == text.npos) {
            shown += text[at++];
        } else {
            shown += text.substr(at, password - at) + "***";
            at = end_of_value(text, password);
        }
    }
    return shown;
}

} // namespace gorv::preproc
