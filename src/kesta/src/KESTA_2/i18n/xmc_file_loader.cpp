#include "KESTA_2/i18n/xmc_file_loader.h"

#include <algorithm>

#include "KESTA_2/i18n/language.h"
#include "KESTA_2/i18n/xmc_document.h"
#include "KESTA_2/strings/utilities.h"
#include "KESTA_2/system/files.h"
#include "KESTA_2/system/io.h"

namespace KESTA_2_18::i18n::_private {

using strings::ustring8;

namespace {

constexpr std::size_t deepest_include = 100; // each takes its part of the stack

} // namespace

load_error xmc_file_loader::parse(const ustring8& path, const ustring8& language,
                                  const message_catalogs::catalog_filter& catalog) {
    if (language.empty() && !catalog)
        return load_error::no_language;
    if (catalog)
        m_only_catalog = *catalog;
    handle_language(language);
    return parse_file(path);
}

load_error xmc_file_loader::parse_file(const ustring8& path) {
    if (!system::io::exists(path))
        return {load_error::file_not_found, path};
    std::error_code ignored;
    const auto file = std::filesystem::canonical(std::string(path), ignored);
    if (m_read_files.contains(file))
        return load_error::no_error; // again it would add nothing
    if (m_open_files.size() > deepest_include ||
        std::find(m_open_files.begin(), m_open_files.end(), file) != m_open_files.end())
        return {load_error::invalid_element, path}; // it might include itself for ever

    ustring8 text;
    system::load_file(path, text); // the XML reader rejects the empty text of a failure
    m_open_files.push_back(file);
    const load_error result = xmc_document(path, *this).parse(text);
    m_open_files.pop_back();
    if (result.type == load_error::no_error)
        m_read_files.insert(file);
    return result;
}

void xmc_file_loader::handle_language(const ustring8& language) {
    m_languages = {".", "en"};
    ustring8 locale;
    for (const ustring8& part : strings::split_string(normalized_language(language), "_")) {
        locale += (locale.empty() ? "" : "_") + part;
        if (!locale.empty() && locale != "en")
            m_languages.push_back(locale);
    }
}

int xmc_file_loader::get_locale_weight(const ustring8& language) const {
    const auto found =
        std::find(m_languages.begin(), m_languages.end(), normalized_language(language));
    return found == m_languages.end() ? 0 : static_cast<int>(found - m_languages.begin()) + 1;
}

bool xmc_file_loader::is_wanted(const ustring8& catalog, const ustring8& language) const {
    return (m_only_catalog.empty() || m_only_catalog == catalog) &&
           get_locale_weight(language) != 0;
}

void xmc_file_loader::set_message(const message_t& message, const ustring8& catalog) {
    message_t& kept = m_catalogs[catalog][message.name()];
    if (kept == types::nil ||
        get_locale_weight(kept._orginal_locale()) < get_locale_weight(message._orginal_locale()))
        kept = message;
}

void xmc_file_loader::combine_data(message_catalogs::container& catalogs) const {
    for (const auto& [catalog_name, messages] : m_catalogs) {
        auto& catalog = catalogs[catalog_name];
        if (!catalog.get())
            catalog = generic::abilities::create_dynamic<catalog_t>();
        catalog->_name(catalog_name);
        for (const auto& [name, message] : messages) {
            const message_t& kept = std::as_const(*catalog).message(name);
            if (kept == types::nil || get_locale_weight(kept._orginal_locale()) <=
                                          get_locale_weight(message._orginal_locale()))
                catalog->message(name, message);
        }
    }
}

} // namespace KESTA_2_18::i18n::_private
