#include "KESTA_2/generic/convert/str_to_x.h"

#include <cstdint>
#include <limits>
#include <sstream>
#include <string>
#include <type_traits>

#include "KESTA_2/generic/exceptions.h"
#include "KESTA_2/strings/utf.h"
#include "KESTA_2/strings/utilities.h"

namespace KESTA_2_18::generic::convert {

namespace {

constexpr int highest_radix = 36;

// The value of a digit, highest_radix if the unit is none.
template <class Unit>
int digit_value(Unit unit) {
    if (unit >= '0' && unit <= '9')
        return unit - '0';
    if (unit >= 'a' && unit <= 'z')
        return unit - 'a' + 10;
    if (unit >= 'A' && unit <= 'Z')
        return unit - 'A' + 10;
    return highest_radix;
}

// Takes the radix from a prefix and steps past it. The 0 of an octal number goes too.
template <class Unit>
int detect_radix(const Unit*& at, const Unit* end) {
    if (at == end || (*at != '0' && *at != '\\'))
        return 10;
    ++at;
    if (at != end && (*at == 'x' || *at == 'X')) {
        ++at;
        return 16;
    }
    if (at != end && (*at == 'b' || *at == 'B')) {
        ++at;
        return 2;
    }
    return 8;
}

template <class Integer, class Unit>
Integer parse_integer(const Unit* text, unsigned long length, int radix,
                      bool throw_on_range_error) {
    using limits = std::numeric_limits<Integer>;
    // Exceptions tell signed and unsigned parsers apart by these names.
    constexpr const char* function = limits::is_signed ? "strtointx" : "strtouintx";

    const Unit* at = text;
    const Unit* const end = text + (length ? length : std::char_traits<Unit>::length(text));
    while (at != end && is_space(*at))
        ++at;
    const bool is_negative = at != end && *at == '-';
    if (is_negative || (at != end && *at == '+'))
        ++at;
    if (at == end)
        return 0;

    if (radix == types::radix_t::detect)
        radix = detect_radix(at, end);
    if (radix < 2 || radix > highest_radix)
        throw exceptions::invalid_argument_value(
            "invalid radix value, values of 0, 2-36 are the only valid values", __LINE__, __FILE__,
            function);

    // The largest magnitude that fits: none but 0 for a negative number without sign bit.
    const std::uint64_t limit =
        is_negative ? 0 - std::uint64_t(limits::min()) : std::uint64_t(limits::max());
    std::uint64_t magnitude = 0;
    for (; at != end; ++at) {
        const int digit = digit_value(*at);
        if (digit >= radix)
            break;
        if (std::uint64_t(digit) > limit || magnitude > (limit - digit) / radix) {
            if (!throw_on_range_error)
                return is_negative ? limits::min() : limits::max();
            if (is_negative)
                throw exceptions::underflow_error("Number value is to small", __LINE__, __FILE__,
                                                  function);
            throw exceptions::overflow_error("Number value is to large", __LINE__, __FILE__,
                                             function);
        }
        magnitude = magnitude * radix + digit;
    }
    return static_cast<Integer>(is_negative ? 0 - magnitude : magnitude);
}

template <class Float>
Float parse_float(const strings::ustring8& text, const std::locale& locale) {
    std::istringstream stream(text);
    stream.imbue(locale);
    Float value = 0;
    return stream >> value ? value : 0;
}

} // namespace

#define KESTA_DEFINE_PARSER(name, type)                                                            \
    template <class Unit>                                                                          \
    type name(const Unit* text, unsigned long length, int radix, bool throw_on_range_error) {      \
        return parse_integer<type>(text, length, radix, throw_on_range_error);                     \
    }                                                                                              \
    template type name(const char*, unsigned long, int, bool);                                     \
    template type name(const unsigned short*, unsigned long, int, bool);                           \
    template type name(const wchar_t*, unsigned long, int, bool);
KESTA_INTEGER_PARSERS(KESTA_DEFINE_PARSER)
#undef KESTA_DEFINE_PARSER

float str_to_float(const strings::ustring8& text, const std::locale& locale) {
    return parse_float<float>(text, locale);
}

double str_to_double(const strings::ustring8& text, const std::locale& locale) {
    return parse_float<double>(text, locale);
}

long double str_to_long_double(const strings::ustring8& text, const std::locale& locale) {
    return parse_float<long double>(text, locale);
}

bool str_to_bool(const strings::ustring16& text) {
    const strings::ustring16 lowered = strings::to_lower(text);
    for (const char* word : {"yes", "on", "true"})
        if (lowered == strings::utf8_to_utf16(word))
            return true;
    return str_to_long(text.data(), text.size(), types::radix_t::detect, false) != 0;
}

} // namespace KESTA_2_18::generic::convert
