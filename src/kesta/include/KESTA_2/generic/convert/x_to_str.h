// Numbers and single values as text.

#pragma once

#include <algorithm>
#include <charconv>
#include <sstream>

#include "KESTA_2/strings/ustring8.h"

namespace KESTA_2_18::generic::convert {

namespace _private {

template <class Integer, class Unit>
void write_integer(Integer value, Unit* out, unsigned int radix) {
    char digits[65]; // a sign and 64 binary digits
    const char* end = std::to_chars(digits, digits + sizeof digits, value, int(radix)).ptr;
    *std::copy(static_cast<const char*>(digits), end, out) = 0;
}

} // namespace _private

// Write a number as zero-terminated text of 8-, 16- or 32-bit units, with small
// letters as digits above 9. `radix` is 2 to 36. 66 units hold any value in any
// radix, 21 any value in radix 10.
template <class Unit>
void ltoa(int value, Unit* out, unsigned int radix) {
    _private::write_integer(value, out, radix);
}
template <class Unit>
void ultoa(unsigned int value, Unit* out, unsigned int radix) {
    _private::write_integer(value, out, radix);
}
template <class Unit>
void lltoa(long value, Unit* out, unsigned int radix) {
    _private::write_integer(value, out, radix);
}
template <class Unit>
void ulltoa(unsigned long value, Unit* out, unsigned int radix) {
    _private::write_integer(value, out, radix);
}

// A value as a stream writes it, whatever the locale.
template <class Value>
strings::ustring8 to_str(const Value& value) {
    std::ostringstream stream;
    stream.imbue(std::locale::classic());
    stream << value;
    return stream.str();
}

// Decimal digits, whatever the locale.
inline strings::ustring8 to_str(unsigned int value) {
    return std::to_string(value);
}

} // namespace KESTA_2_18::generic::convert
