#include "KESTA_2/i18n/load_error.h"

#include <array>

#include "KESTA_2/i18n/unhandled_case.h"

namespace KESTA_2_18::i18n::_private {

using parser::xml_parser;
using strings::ustring8;

namespace {

const std::string prefix = "xmc_file_loader::load_error - ";

ustring8 quoted(const ustring8& text) {
    return "\"" + text + "\"";
}

// What stands before and after the quoted argument; without `after` there is none.
struct error_text {
    const char* before;
    const char* after = nullptr;

    ustring8 with(const ustring8& argument) const {
        return prefix + (after ? before + quoted(argument) + after : ustring8(before));
    }
};

// Indexed by load_error::error_type.
constexpr std::array<error_text, 15> error_texts{{
    {"No Error"},
    {"No catalog was loaded in file: ", ""},
    {"Default locale lookup not supported yet"},
    {"File ", " was not found on disk"},
    {nullptr}, // comes with a parse error
    {"Invalid attibute ", ""},
    {"Invalid element ", ""},
    {"Not XMC file, root element is not XMC but ", ""},
    {"XMC version ", " is not supported"},
    {"Expected BR end tag not found"},
    {"Expected msg (message) end tag not found for message ", ""},
    {"Expected arg (argument) end tag not found for argument ", ""},
    {"Expected \"include\" end tag not found"},
    {"Expected catalog end tag not found for catalog ", ""},
    {"Unexpected parse error happen!"},
}};

// Indexed by parse_error::error_type.
constexpr std::array<error_text, 11> parse_error_texts{{
    {"Unknown Parse error"},
    {"Unexpected end of file during XML parsing"},
    {"Mismatched end element ", " was found"},
    {"No root element was found"},
    {"Valid XML header not found"},
    {"Unexpected character ", " found while parsing"},
    {"Missing \" while parsing attribute ", ""},
    {"Unknown enity being parsed"},
    {"Missing = sign for attribute ", ""},
    {"attribute ", " is being redefined"},
    {"Data found after root element"},
}};

ustring8 format_msg(load_error::error_type type, const ustring8& argument) {
    const auto index = static_cast<std::size_t>(type);
    return index < error_texts.size() && error_texts[index].before
               ? error_texts[index].with(argument)
               : unhandled_case(type, argument);
}

ustring8 format_msg(load_error::append_type kind, const ustring8& name) {
    switch (kind) {
    case load_error::in_message:
        return "\n in message element: " + quoted(name);
    case load_error::in_catalog:
        return "\n in catalog element: " + quoted(name);
    case load_error::in_file:
        return "\n in file: " + quoted(name);
    case load_error::at_line:
        return "\n at line: " + quoted(name);
    }
    return "\n " + unhandled_case(kind, name);
}

} // namespace

load_error::load_error(error_type type, const ustring8& argument)
    : text(format_msg(type, argument)), type(type) {}

load_error::load_error(const xml_parser::parse_error& error) : type(xml_error) {
    const auto index = static_cast<std::size_t>(error.m_type);
    const bool known = index > 0 && index < parse_error_texts.size();
    text = parse_error_texts[known ? index : 0].with(error.m_text);
    if (known)
        append_error_stack(at_line, std::to_string(error.m_line));
}

load_error& load_error::append_error_stack(append_type kind, const ustring8& name) {
    text += format_msg(kind, name);
    return *this;
}

} // namespace KESTA_2_18::i18n::_private
