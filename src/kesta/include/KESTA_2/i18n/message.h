// Messages of a catalogue: text with typed slots, which named arguments fill when
// the message is written out.

#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "KESTA_2/generic/varg_list.h"
#include "KESTA_2/strings/ustring16.h"
#include "KESTA_2/strings/ustring32.h"
#include "KESTA_2/strings/ustring8.h"
#include "KESTA_2/types/nil.h"

namespace KESTA_2_18::i18n {

// Literal text, or a slot for one argument. A slot's text is the argument's name,
// then any number of format options, each as "\1key\1value".
class message_item {
public:
    // `number`, `time` and `date` are reserved: nothing writes them yet.
    enum type_t : std::int32_t {
        literal,
        string,
        number,
        integer,
        real,
        time,
        date,
        memory,
        memory_unit,
        metric,
        metric_unit,
        duration,
    };

    message_item(const strings::ustring8& text, type_t type = literal)
        : m_text(text), m_type(type) {}
    message_item& assign(const message_item& other) { return *this = other; }

    type_t type() const { return m_type; }
    strings::ustring8 data() const { return m_text; }
    strings::ustring8 name() const;

    // "?invalid?" for a slot whose argument is missing or can't be written as asked.
    strings::ustring8 as_string(const generic::varg_list& arguments) const;

private:
    strings::ustring8 m_text;
    type_t m_type;
};

class message_t {
public:
    using container = std::vector<message_item>;
    using iterator = container::iterator;
    using const_iterator = container::const_iterator;

    message_t() = default;
    message_t(const types::nil_t&) {}
    message_t(const strings::ustring8& name, const container& items,
              const strings::ustring8& meta = {})
        : m_items(items), m_name(name), m_meta(meta) {}

    message_t& assign(const message_t& other) { return *this = other; }
    // Nil empties all but the origin locale, which equal(nil) doesn't look at either.
    message_t& assign(const types::nil_t&);
    message_t& operator=(const types::nil_t& nil) { return assign(nil); }
    bool equal(const types::nil_t&) const;
    bool operator==(const types::nil_t& nil) const { return equal(nil); }

    const strings::ustring8& name() const { return m_name; }
    void name(const strings::ustring8& name) { m_name = name; }
    const strings::ustring8& meta() const { return m_meta; }
    void meta(const strings::ustring8& meta) { m_meta = meta; }
    // The language of the catalogue that the message comes from, as written there.
    const strings::ustring8& _orginal_locale() const { return m_origin_locale; }
    void _orginal_locale(const strings::ustring8& locale) { m_origin_locale = locale; }

    iterator begin() { return m_items.begin(); }
    iterator end() { return m_items.end(); }
    const_iterator begin() const { return m_items.begin(); }
    const_iterator end() const { return m_items.end(); }
    std::uint64_t count() const { return m_items.size(); }
    std::uint64_t size() const { return m_items.size(); }

    // The number of slots; several may name one argument.
    std::uint64_t argument_count() const;
    // The names that the slots ask for, each once, with nil values.
    generic::varg_list arguments() const;
    // False also for a message without items, and for fewer arguments than slots.
    bool has_valid_args(const generic::varg_list& arguments) const;

    // Reserved for names that stand for others; changes nothing today.
    void resolve(const std::map<strings::ustring8, strings::ustring8>&) {}

    // The message with its slots filled. A slot that can't be filled reads "?invalid?".
    std::string as_string(const generic::varg_list& arguments) const;
    std::string as_ustring(const generic::varg_list& arguments) const;
    strings::ustring8 as_utf8(const generic::varg_list& arguments) const;
    strings::ustring16 as_utf16(const generic::varg_list& arguments) const;
    strings::ustring32 as_utf32(const generic::varg_list& arguments) const;
    std::wstring as_wstring(const generic::varg_list& arguments) const;

private:
    container m_items;
    strings::ustring8 m_origin_locale;
    strings::ustring8 m_name;
    strings::ustring8 m_meta;
};

} // namespace KESTA_2_18::i18n
