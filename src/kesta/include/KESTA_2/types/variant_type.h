// What a value inside a variant can do: name its type, copy and write itself, and
// answer as every other kind of value.

#pragma once

#include <cstdint>
#include <ostream>
#include <string>
#include <typeinfo>

#include "KESTA_2/generic/abilities.h"
#include "KESTA_2/strings/ustring16.h"
#include "KESTA_2/strings/ustring32.h"
#include "KESTA_2/strings/ustring8.h"

namespace KESTA_2_18::types {

// A value never changes once it is made. Conversions always give a result: text that
// isn't a number is 0, and a number that doesn't fit is cut or clamped.
class variant_type : public generic::abilities::clone_ability,
                     public generic::abilities::reference_count_pointer_ability<variant_type> {
public:
    virtual bool convertible() const noexcept = 0;
    virtual const std::type_info& type() const noexcept = 0;
    // A new heap object for a counted pointer; until then it is the caller's.
    virtual variant_type* clone() const = 0;
    virtual std::ostream& ostream(std::ostream& out) const noexcept = 0;

    virtual int as_int() const noexcept = 0;
    virtual short as_short() const noexcept = 0;
    virtual long as_long() const noexcept = 0;
    virtual std::int8_t as_int8() const noexcept = 0;
    virtual std::int16_t as_int16() const noexcept = 0;
    virtual std::int32_t as_int32() const noexcept = 0;
    virtual std::int64_t as_int64() const noexcept = 0;
    virtual std::uint8_t as_uint8() const noexcept = 0;
    virtual std::uint16_t as_uint16() const noexcept = 0;
    virtual std::uint32_t as_uint32() const noexcept = 0;
    virtual std::uint64_t as_uint64() const noexcept = 0;
    virtual bool as_bool() const noexcept = 0;

    virtual strings::ustring8 as_string() const noexcept = 0;
    virtual std::wstring as_wstring() const noexcept = 0;
    virtual std::string as_ustring() const noexcept = 0;
    virtual strings::ustring8 as_utf8() const noexcept = 0;
    virtual strings::ustring16 as_utf16() const noexcept = 0;
    virtual strings::ustring32 as_utf32() const noexcept = 0;

    virtual float as_float() const noexcept = 0;
    virtual double as_double() const noexcept = 0;
    virtual long double as_long_double() const noexcept = 0;
};

} // namespace KESTA_2_18::types
