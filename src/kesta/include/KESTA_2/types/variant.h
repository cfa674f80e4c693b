// A value of any of the library's kinds: nil, a number, a truth value or text. It
// answers as whatever the caller asks for. Copies share the value, which never changes,
// so that each thread may have copies of its own.

#pragma once

#include <concepts>
#include <cstdint>
#include <ostream>
#include <string>
#include <type_traits>
#include <typeinfo>

#include "KESTA_2/memory/pointers.h"
#include "KESTA_2/strings/ustring16.h"
#include "KESTA_2/strings/ustring32.h"
#include "KESTA_2/strings/ustring8.h"
#include "KESTA_2/types/nil.h"
#include "KESTA_2/types/variant_type.h"

namespace KESTA_2_18::types {

// The units of the three widths of text.
using unichar8_t = char;
using unichar16_t = unsigned short;
using unichar32_t = wchar_t;

namespace _private {

template <class T>
concept other_pointer =
    std::is_pointer_v<T> && !std::convertible_to<T, const unichar8_t*> &&
    !std::convertible_to<T, const unichar16_t*> && !std::convertible_to<T, const unichar32_t*>;

} // namespace _private

class variant {
public:
    variant();
    variant(const nil_t&);
    variant(const variant&) noexcept = default;
    ~variant();

    // For a long long write variant(std::int64_t(value)).
    variant(const std::int8_t& value);
    variant(const std::int16_t& value);
    variant(const std::int32_t& value);
    variant(const std::int64_t& value);
    variant(const std::uint8_t& value);
    variant(const std::uint16_t& value);
    variant(const std::uint32_t& value);
    variant(const std::uint64_t& value);
    variant(bool value);
    variant(const float& value);
    variant(const double& value);
    variant(const long double& value);

    // Zero-terminated text becomes a ustring of its width; a null pointer throws
    // std::logic_error.
    variant(const unichar8_t* text);
    variant(const unichar16_t* text);
    variant(const unichar32_t* text);
    variant(const std::string& text);
    variant(const std::wstring& text);
    variant(const strings::ustring8& text);
    variant(const strings::ustring16& text);
    variant(const strings::ustring32& text);

    // Any other pointer would silently become a bool.
    template <_private::other_pointer T>
    variant(T) = delete;

    variant& operator=(const variant&) noexcept = default;
    variant& operator=(const nil_t&) { return assign(variant()); }
    variant& assign(const variant& other) noexcept { return *this = other; }

    // The type of the held value; nil's is nil_t.
    const std::type_info& type() const noexcept { return p_impl->type(); }
    bool equal(const nil_t&) const noexcept { return type() == typeid(nil_t); }
    bool operator==(const nil_t& nil) const noexcept { return equal(nil); }

    // Numbers never fail: nil and text that is no number are 0, false or 0.0.
    int as_int() const noexcept { return p_impl->as_int(); }
    short as_short() const noexcept { return p_impl->as_short(); }
    long as_long() const noexcept { return p_impl->as_long(); }
    std::int8_t as_int8() const noexcept { return p_impl->as_int8(); }
    std::int16_t as_int16() const noexcept { return p_impl->as_int16(); }
    std::int32_t as_int32() const noexcept { return p_impl->as_int32(); }
    std::int64_t as_int64() const noexcept { return p_impl->as_int64(); }
    std::uint8_t as_uint8() const noexcept { return p_impl->as_uint8(); }
    std::uint16_t as_uint16() const noexcept { return p_impl->as_uint16(); }
    std::uint32_t as_uint32() const noexcept { return p_impl->as_uint32(); }
    std::uint64_t as_uint64() const noexcept { return p_impl->as_uint64(); }
    bool as_bool() const noexcept { return p_impl->as_bool(); }
    float as_float() const noexcept { return p_impl->as_float(); }
    double as_double() const noexcept { return p_impl->as_double(); }
    long double as_long_double() const noexcept { return p_impl->as_long_double(); }

    // The bits of the signed answer: text above the signed range is clamped to it.
    signed int as_signed() const noexcept { return as_int(); }
    unsigned int as_unsigned() const noexcept { return as_int(); }
    unsigned int as_uint() const noexcept { return as_int(); }
    unsigned long as_ulong() const noexcept { return as_long(); }
    unsigned short as_ushort() const noexcept { return as_short(); }

    // Text; empty for nil.
    strings::ustring8 as_string() const { return text(&variant_type::as_string); }
    std::wstring as_wstring() const { return text(&variant_type::as_wstring); }
    std::string as_ustring() const { return text(&variant_type::as_ustring); }
    strings::ustring8 as_utf8() const { return text(&variant_type::as_utf8); }
    strings::ustring16 as_utf16() const { return text(&variant_type::as_utf16); }
    strings::ustring32 as_utf32() const { return text(&variant_type::as_utf32); }

    // Writes the value with the stream's own settings; nil is written as 0.
    std::ostream& ostream(std::ostream& out) const { return p_impl->ostream(out); }

private:
    template <class Text>
    Text text(Text (variant_type::*as_text)() const noexcept) const {
        return equal(nil) ? Text() : (*p_impl.*as_text)();
    }

    memory::pointers::rc_pointer<variant_type> p_impl; // never null
};

std::ostream& operator<<(std::ostream& out, const variant& value);

} // namespace KESTA_2_18::types
