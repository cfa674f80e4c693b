// For functions that work on UTF-8 and take text of every width:
//
//     bool is_file(const utf8_text& path); // is_file("a"), is_file(ustring16(...)), ...

#pragma once

#include <concepts>
#include <utility>

#include "KESTA_2/strings/utf.h"

namespace KESTA_2_18::strings {

class utf8_text : public ustring8 {
public:
    template <std::convertible_to<ustring8> Text>
    utf8_text(Text&& text) : ustring8(std::forward<Text>(text)) {}
    utf8_text(const ustring16::base_string& text) : ustring8(utf16_to_utf8(text)) {}
    utf8_text(const std::wstring& text) : ustring8(utf32_to_utf8(text)) {}
};

} // namespace KESTA_2_18::strings
