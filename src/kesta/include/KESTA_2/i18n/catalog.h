// One named catalogue of messages.

#pragma once

#include <cstdint>
#include <map>
#include <set>

#include "KESTA_2/generic/abilities.h"
#include "KESTA_2/i18n/message.h"
#include "KESTA_2/strings/utf8_text.h"

namespace KESTA_2_18::i18n {

// Shared by the catalogue sets that loaded it. To keep one beyond them, assign it
// to a catalogue of your own. Not for several threads, reading included.
class catalog_t : public generic::abilities::reference_count_pointer_ability<catalog_t> {
public:
    using container = std::map<strings::ustring8, message_t>;
    using const_iterator = container::const_iterator;
    using language_iterator = std::set<strings::ustring8>::const_iterator;

    catalog_t() = default;
    catalog_t(const catalog_t&) = delete;
    catalog_t& operator=(const catalog_t& other) = default;
    catalog_t& assign(const catalog_t& other) { return *this = other; }
    catalog_t& assign(const types::nil_t&);
    catalog_t& operator=(const types::nil_t& nil) { return assign(nil); }
    bool equal(const types::nil_t&) const;
    bool operator==(const types::nil_t& nil) const { return equal(nil); }

    strings::ustring8 name() const { return m_name; }
    void _name(const strings::ustring8& name) { m_name = name; }

    bool has_message(const strings::utf8_text& name) const;
    // An unknown name gives an empty message that equals nil.
    const message_t& message(const strings::utf8_text& name) const;
    // Stores the message under `name`, whatever its own name says.
    message_t& message(const strings::ustring8& name, const message_t& message);

    // The distinct languages that the messages come from, as their files write them.
    language_iterator languages_begin() const;
    language_iterator languages_end() const;
    void gen_lang_set() const; // gathers them, which the others do by themselves
    // "pt-BR" and "pt.BR" ask for "pt_BR".
    bool is_language_loaded(const strings::utf8_text& language) const;

    std::uint64_t size() const { return m_messages.size(); }
    const_iterator begin() const { return m_messages.begin(); }
    const_iterator end() const { return m_messages.end(); }

private:
    static const message_t m_nil_message;

    strings::ustring8 m_name;
    // Gathered when first asked for, emptied by every change.
    mutable std::set<strings::ustring8> m_languages;
    container m_messages;
};

} // namespace KESTA_2_18::i18n
