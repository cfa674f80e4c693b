#include "KESTA_2/i18n/catalog.h"

#include "KESTA_2/i18n/language.h"

namespace KESTA_2_18::i18n {

using strings::ustring8;
using strings::utf8_text;

const message_t catalog_t::m_nil_message;

catalog_t& catalog_t::assign(const types::nil_t&) {
    m_name.clear();
    m_languages.clear();
    m_messages.clear();
    return *this;
}

bool catalog_t::equal(const types::nil_t&) const {
    return m_name.empty() && m_messages.empty();
}

bool catalog_t::has_message(const utf8_text& name) const {
    return m_messages.contains(name);
}

const message_t& catalog_t::message(const utf8_text& name) const {
    const auto found = m_messages.find(name);
    return found == m_messages.end() ? m_nil_message : found->second;
}

message_t& catalog_t::message(const ustring8& name, const message_t& message) {
    m_languages.clear();
    return m_messages[name] = message;
}

catalog_t::language_iterator catalog_t::languages_begin() const {
    gen_lang_set();
    return m_languages.begin();
}

catalog_t::language_iterator catalog_t::languages_end() const {
    gen_lang_set();
    return m_languages.end();
}

bool catalog_t::is_language_loaded(const utf8_text& language) const {
    gen_lang_set();
    return m_languages.contains(_private::with_underscores(language));
}

void catalog_t::gen_lang_set() const {
    if (m_languages.empty())
        for (const auto& [name, message] : m_messages)
            m_languages.insert(message._orginal_locale());
}

} // namespace KESTA_2_18::i18n
