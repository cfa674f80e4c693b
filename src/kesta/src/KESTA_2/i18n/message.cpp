#include "KESTA_2/i18n/message.h"

#include <algorithm>

#include "KESTA_2/i18n/format_value.h"
#include "KESTA_2/strings/utf.h"

namespace KESTA_2_18::i18n {

using generic::varg_list;
using strings::ustring8;

ustring8 message_item::name() const {
    return m_text.substr(0, m_text.find('\1'));
}

ustring8 message_item::as_string(const varg_list& arguments) const {
    if (m_type == literal)
        return m_text;
    ustring8 text = "-0";
    const auto argument = arguments.find(name());
    if (argument != arguments.end()) {
        switch (m_type) {
        case string:
            return argument->value().as_string();
        case integer:
        case real:
        case memory:
        case memory_unit:
        case metric:
        case metric_unit:
        case duration:
            text = format_value(m_type, argument->value(), m_text);
            break;
        default:
            break;
        }
    }
    return text == "-0" ? "?invalid?" : text;
}

message_t& message_t::assign(const types::nil_t&) {
    m_items.clear();
    m_name.clear();
    m_meta.clear();
    return *this;
}

bool message_t::equal(const types::nil_t&) const {
    return m_items.empty() && m_name.empty() && m_meta.empty();
}

std::uint64_t message_t::argument_count() const {
    return std::count_if(begin(), end(), [](const message_item& item) {
        return item.type() != message_item::literal;
    });
}

varg_list message_t::arguments() const {
    varg_list result;
    for (const message_item& item : m_items)
        if (item.type() != message_item::literal)
            result.push_back(item.name(), types::nil);
    return result;
}

bool message_t::has_valid_args(const varg_list& arguments) const {
    return !m_items.empty() && arguments.count() >= argument_count() &&
           std::all_of(begin(), end(), [&](const message_item& item) {
               return item.type() == message_item::literal || arguments.has_argument(item.name());
           });
}

ustring8 message_t::as_utf8(const varg_list& arguments) const {
    ustring8 text;
    for (const message_item& item : m_items)
        text += item.as_string(arguments);
    return text;
}

std::string message_t::as_string(const varg_list& arguments) const {
    return as_utf8(arguments);
}
std::string message_t::as_ustring(const varg_list& arguments) const {
    return as_utf8(arguments);
}

strings::ustring16 message_t::as_utf16(const varg_list& arguments) const {
    return strings::utf8_to_utf16(as_utf8(arguments));
}

strings::ustring32 message_t::as_utf32(const varg_list& arguments) const {
    return strings::utf8_to_utf32(as_utf8(arguments));
}

std::wstring message_t::as_wstring(const varg_list& arguments) const {
    return as_utf32(arguments);
}

} // namespace KESTA_2_18::i18n
