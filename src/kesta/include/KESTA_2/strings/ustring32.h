// UTF-32 text: a std::wstring with one unit for each code point. It validates
// nothing.

#pragma once

#include <string>
#include <utility>

namespace KESTA_2_18::strings {

class ustring32 : public std::wstring {
public:
    using std::wstring::wstring;
    using std::wstring::operator=;

    ustring32() = default;
    ustring32(const std::wstring& text) : std::wstring(text) {}
    ustring32(std::wstring&& text) noexcept : std::wstring(std::move(text)) {}
};

} // namespace KESTA_2_18::strings
