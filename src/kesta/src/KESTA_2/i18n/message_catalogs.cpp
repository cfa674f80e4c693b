#include "KESTA_2/i18n/message_catalogs.h"

#include <algorithm>

#include "KESTA_2/i18n/language.h"
#include "KESTA_2/i18n/xmc_file_loader.h"
#include "KESTA_2/strings/utilities.h"
#include "KESTA_2/system/directory_level.h"
#include "KESTA_2/system/files.h"
#include "KESTA_2/system/io.h"

namespace KESTA_2_18::i18n {

using strings::ustring8;
using strings::utf8_text;
using system::directory_level;

const catalog_t message_catalogs::s_nil_catalog;
const message_t message_catalogs::s_nil_message;

message_catalogs& message_catalogs::assign(const message_catalogs& other) {
    m_catalogs = other.m_catalogs;
    return *this;
}

message_catalogs& message_catalogs::assign(const types::nil_t&) {
    erase();
    return *this;
}

message_catalogs::result_type message_catalogs::load(const utf8_text& path,
                                                     const utf8_text& language,
                                                     const catalog_filter& catalog) {
    const result_type result = load_path(path, language, catalog);
    return result.code == no_error && m_catalogs.empty() ? result_type(no_catalog_loaded, path)
                                                         : result;
}

message_catalogs::result_type message_catalogs::load_path(const utf8_text& path,
                                                          const ustring8& language,
                                                          const catalog_filter& catalog) {
    if (system::io::is_file(path))
        return load_file(path, language, catalog);
    if (system::io::is_directory(path))
        return load_directory(path, language, catalog);
    return {entity_not_found, path};
}

message_catalogs::result_type message_catalogs::load_directory(const utf8_text& path,
                                                               const utf8_text& language,
                                                               const catalog_filter& catalog) {
    if (!system::io::exists(path))
        return {directory_not_found, path};
    return load_tree(path, language, catalog, nullptr);
}

message_catalogs::result_type message_catalogs::load_tree(const ustring8& directory,
                                                          const ustring8& language,
                                                          const catalog_filter& catalog,
                                                          const directory_level* above) {
    result_type result(no_error, {});
    const directory_level here(directory, above);
    if (here.repeats())
        return result;

    // Sorted, so that of two equal texts the same one wins on every machine.
    std::vector<ustring8> entries = system::list_directory(directory);
    std::sort(entries.begin(), entries.end());
    for (const ustring8& entry : entries) {
        const ustring8 lower = strings::to_lower(entry);
        if (system::io::is_directory(entry))
            result = load_tree(entry, language, catalog, &here);
        else if (system::io::is_file(entry) && (lower.ends_with(".xmc") || lower.ends_with(".xml")))
            result = load_file(entry, language, catalog);
        if (result.code != no_error)
            break;
    }
    return result;
}

message_catalogs::result_type message_catalogs::load_file(const utf8_text& path,
                                                          const utf8_text& language,
                                                          const catalog_filter& catalog) {
    _private::xmc_file_loader loader;
    const _private::load_error error = loader.parse(path, language, catalog);
    if (error.type == _private::load_error::no_error)
        loader.combine_data(m_catalogs);
    return error;
}

const catalog_t& message_catalogs::catalog(const utf8_text& name) const {
    const auto found = m_catalogs.find(name);
    return found == m_catalogs.end() ? s_nil_catalog : *found->second;
}

bool message_catalogs::has_catalog(const utf8_text& name) const {
    return m_catalogs.contains(name);
}

bool message_catalogs::has_catalog(const utf8_text& name, const utf8_text& language) const {
    const catalog_t& asked = catalog(name);
    return !language.empty() &&
           std::find(asked.languages_begin(), asked.languages_end(),
                     _private::normalized_language(language)) != asked.languages_end();
}

const message_t& message_catalogs::message(const utf8_text& catalog, const utf8_text& name) const {
    const auto found = m_catalogs.find(catalog);
    return found == m_catalogs.end() ? s_nil_message : found->second->message(name);
}

bool message_catalogs::has_message(const utf8_text& catalog, const utf8_text& name) const {
    return message(catalog, name) != types::nil;
}

} // namespace KESTA_2_18::i18n
