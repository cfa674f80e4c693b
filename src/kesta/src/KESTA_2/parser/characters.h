// What both XML readers take for white space, names and character references.

#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "KESTA_2/generic/convert/str_to_x.h"

namespace KESTA_2_18::parser {

inline constexpr std::string_view white_space = " \t\r\n";

inline bool is_white_space(char byte) {
    return white_space.find(byte) != white_space.npos;
}

inline bool is_letter(char byte) {
    return (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z');
}

inline bool is_name_character(char byte) {
    return is_letter(byte) || (byte >= '0' && byte <= '9') || byte == '_';
}

struct named_reference {
    std::string_view text;
    char character;
};

inline constexpr named_reference named_references[] = {
    {"&amp;", '&'}, {"&apos;", '\''}, {"&gt;", '>'},
    {"&lt;", '<'},  {"&nbsp;", ' '},  {"&quot;", '"'},
};

// "&#65;" or "&#x41;", of which the "&#" is known to be there.
struct numeric_reference {
    explicit numeric_reference(std::string_view text) {
        const bool hexadecimal = text.substr(2).starts_with('x');
        const std::string_view valid = hexadecimal ? "0123456789abcdefABCDEF" : "0123456789";
        const std::size_t begin = hexadecimal ? 3 : 2;
        end = std::min(text.find_first_not_of(valid, begin), text.size());
        const std::string digits(text.substr(begin, end - begin));
        character = generic::convert::str_to_uint8(
            digits.c_str(), digits.size(),
            hexadecimal ? types::radix_t::hexadecimal : types::radix_t::detect, false);
    }

    std::size_t end; // behind the digits, where the ";" belongs
    char character;  // one byte, never UTF-8: 255 for all above, and a leading 0 means octal
};

} // namespace KESTA_2_18::parser
