// UTF-16 text in the machine's byte order. It counts 16-bit units and validates
// nothing.

#pragma once

#include <string>
#include <utility>

namespace KESTA_2_18::strings {

class ustring16 : public std::basic_string<unsigned short> {
public:
    using base_string = std::basic_string<unsigned short>;
    using base_string::base_string;
    using base_string::operator=;

    ustring16() = default;
    ustring16(const base_string& text) : base_string(text) {}
    ustring16(base_string&& text) noexcept : base_string(std::move(text)) {}
};

} // namespace KESTA_2_18::strings
