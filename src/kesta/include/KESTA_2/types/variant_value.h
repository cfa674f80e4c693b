// The values that a variant holds: one class for nil, the numbers and the texts.

#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <iterator>
#include <string>
#include <type_traits>

#include "KESTA_2/generic/convert/str_to_x.h"
#include "KESTA_2/generic/convert/truncated.h"
#include "KESTA_2/generic/convert/x_to_str.h"
#include "KESTA_2/strings/utf.h"
#include "KESTA_2/types/nil.h"
#include "KESTA_2/types/variant_type.h"

namespace KESTA_2_18::types {

namespace _private {

template <class T>
concept is_text = requires(const T& value) {
    value.c_str();
};

// Text in another width of unit; of the same width it is copied as it is.
template <is_text Result, is_text Text>
Result to_text(const Text& text) {
    using from = typename Text::value_type;
    using to = typename Result::value_type;
    if constexpr (std::same_as<from, to>)
        return Result(text);
    else if constexpr (std::same_as<from, char> && std::same_as<to, unsigned short>)
        return strings::utf8_to_utf16(text);
    else if constexpr (std::same_as<from, char>)
        return strings::utf8_to_utf32(text);
    else if constexpr (std::same_as<from, unsigned short> && std::same_as<to, char>)
        return strings::utf16_to_utf8(text);
    else if constexpr (std::same_as<from, unsigned short>)
        return strings::utf16_to_utf32(text);
    else if constexpr (std::same_as<to, char>)
        return strings::utf32_to_utf8(text);
    else
        return strings::utf32_to_utf16(text);
}

template <is_text Result, class Number>
requires std::is_arithmetic_v<Number> Result to_text(Number value) {
    if constexpr (std::integral<Number> && !std::same_as<Number, bool>)
        return to_text<Result>(std::to_string(value));
    else
        return to_text<Result>(generic::convert::to_str(value));
}

// The rule of str_to_bool for every width of unit. Only ASCII decides, so one unit
// can stand for all others.
template <is_text Text>
bool text_to_bool(const Text& text) {
    strings::ustring16 ascii;
    std::transform(text.begin(), text.end(), std::back_inserter(ascii), [](auto unit) {
        return static_cast<std::uint32_t>(unit) < 0x80 ? static_cast<unsigned short>(unit) : 0xFFFF;
    });
    return generic::convert::str_to_bool(ascii);
}

template <class Result, is_text Text>
Result to_number(const Text& text) {
    using namespace generic::convert;
    using unit = typename Text::value_type;
    const auto parsed = [&text](auto parser) {
        return parser(text.c_str(), text.size(), radix_t::detect, false);
    };
    if constexpr (std::same_as<Result, bool>)
        return text_to_bool(text);
    else if constexpr (std::same_as<Result, float>)
        return str_to_float(to_text<strings::ustring8>(text), std::locale::classic());
    else if constexpr (std::same_as<Result, double>)
        return str_to_double(to_text<strings::ustring8>(text), std::locale::classic());
    else if constexpr (std::same_as<Result, long double>)
        return str_to_long_double(to_text<strings::ustring8>(text), std::locale::classic());
    else if constexpr (std::same_as<Result, std::int8_t>)
        return parsed(str_to_int8<unit>);
    else if constexpr (std::same_as<Result, std::int16_t>)
        return parsed(str_to_int16<unit>);
    else if constexpr (std::same_as<Result, std::int32_t>)
        return parsed(str_to_int32<unit>);
    else if constexpr (std::same_as<Result, std::int64_t>)
        return parsed(str_to_int64<unit>);
    else if constexpr (std::same_as<Result, std::uint8_t>)
        return parsed(str_to_uint8<unit>);
    else if constexpr (std::same_as<Result, std::uint16_t>)
        return parsed(str_to_uint16<unit>);
    else if constexpr (std::same_as<Result, std::uint32_t>)
        return parsed(str_to_uint32<unit>);
    else
        return parsed(str_to_uint64<unit>);
}

// Integers keep their low bits.
template <class Result, std::integral Number>
Result to_number(Number value) {
    return static_cast<Result>(value);
}

// Floating numbers lose their fraction in a signed integer of 32 or 64 bits, and the
// result is its low bits. For a uint64_t the numbers from 2^63 up have room as well.
template <class Result, std::floating_point Number>
Result to_number(Number value) {
    using generic::convert::truncated;
    if constexpr (std::floating_point<Result> || std::same_as<Result, bool>) {
        return static_cast<Result>(value);
    } else if constexpr (std::same_as<Result, std::uint64_t>) {
        constexpr Number top = 0x1p63;
        constexpr std::uint64_t top_bit = std::uint64_t(1) << 63;
        return value >= top ? top_bit + truncated<std::int64_t>(value - top)
                            : truncated<std::int64_t>(value);
    } else if constexpr (sizeof(Result) == 8 || std::same_as<Result, std::uint32_t>) {
        return static_cast<Result>(truncated<std::int64_t>(value));
    } else {
        return static_cast<Result>(truncated<std::int32_t>(value));
    }
}

} // namespace _private

template <class T>
class variant_value_t : public variant_type {
public:
    explicit variant_value_t(const T& value) : m_value(value) {}

    bool convertible() const noexcept override { return true; }
    const std::type_info& type() const noexcept override { return typeid(T); }
    variant_value_t* clone() const override {
        return generic::abilities::create_dynamic<variant_value_t>(m_value);
    }

    std::ostream& ostream(std::ostream& out) const noexcept override {
        if constexpr (std::same_as<T, std::wstring>)
            return out << "< " << typeid(T).name() << " instance at "
                       << static_cast<const void*>(&m_value) << " >";
        else if constexpr (std::same_as<T, std::string> || !_private::is_text<T>)
            return out << plain_value();
        else
            return out << _private::to_text<std::string>(m_value).c_str();
    }

    int as_int() const noexcept override { return number<int>(); }
    short as_short() const noexcept override { return number<short>(); }
    long as_long() const noexcept override { return number<long>(); }
    std::int8_t as_int8() const noexcept override { return number<std::int8_t>(); }
    std::int16_t as_int16() const noexcept override { return number<std::int16_t>(); }
    std::int32_t as_int32() const noexcept override { return number<std::int32_t>(); }
    std::int64_t as_int64() const noexcept override { return number<std::int64_t>(); }
    std::uint8_t as_uint8() const noexcept override { return number<std::uint8_t>(); }
    std::uint16_t as_uint16() const noexcept override { return number<std::uint16_t>(); }
    std::uint32_t as_uint32() const noexcept override { return number<std::uint32_t>(); }
    std::uint64_t as_uint64() const noexcept override { return number<std::uint64_t>(); }
    bool as_bool() const noexcept override { return number<bool>(); }

    strings::ustring8 as_string() const noexcept override { return text<strings::ustring8>(); }
    std::wstring as_wstring() const noexcept override { return text<std::wstring>(); }
    std::string as_ustring() const noexcept override { return text<std::string>(); }
    strings::ustring8 as_utf8() const noexcept override { return text<strings::ustring8>(); }
    strings::ustring16 as_utf16() const noexcept override { return text<strings::ustring16>(); }
    strings::ustring32 as_utf32() const noexcept override { return text<strings::ustring32>(); }

    float as_float() const noexcept override { return number<float>(); }
    double as_double() const noexcept override { return number<double>(); }
    long double as_long_double() const noexcept override { return number<long double>(); }

private:
    // Nil answers as the number 0.
    decltype(auto) plain_value() const {
        if constexpr (std::same_as<T, nil_t>)
            return 0;
        else
            return (m_value);
    }
    template <class Result>
    Result number() const {
        return _private::to_number<Result>(plain_value());
    }
    template <class Result>
    Result text() const {
        return _private::to_text<Result>(plain_value());
    }

    const T m_value;
};

} // namespace KESTA_2_18::types
