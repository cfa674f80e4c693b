// Text as numbers and truth values. Text that is no number gives 0, and what
// follows a number is ignored.

#pragma once

#include <locale>

#include "KESTA_2/strings/ustring16.h"
#include "KESTA_2/strings/ustring8.h"
#include "KESTA_2/types/radix.h"

namespace KESTA_2_18::generic::convert {

// The integer parsers and what they return.
#define KESTA_INTEGER_PARSERS(PARSER)                                                              \
    PARSER(str_to_long, long)                                                                      \
    PARSER(str_to_int64, long)                                                                     \
    PARSER(str_to_int, int)                                                                        \
    PARSER(str_to_signed, int)                                                                     \
    PARSER(str_to_int32, int)                                                                      \
    PARSER(str_to_short, short)                                                                    \
    PARSER(str_to_int16, short)                                                                    \
    PARSER(str_to_int8, signed char)                                                               \
    PARSER(str_to_unsigned, unsigned int)                                                          \
    PARSER(str_to_uint32, unsigned int)                                                            \
    PARSER(str_to_uint16, unsigned short)                                                          \
    PARSER(str_to_uint8, unsigned char)                                                            \
    PARSER(str_to_uint64, unsigned long)

// Each reads text of 8-, 16- or 32-bit units (char, unsigned short, wchar_t), up to
// its terminator if `length` is 0. `radix` is a radix_t::base or the plain number; any
// but 0 and 2 to 36 throws invalid_argument_value. A number that the type can't hold
// gives the nearest one that it can, or throws overflow_error or underflow_error when
// `throw_on_range_error` is set.
#define KESTA_DECLARE_PARSER(name, type)                                                           \
    template <class Unit>                                                                          \
    type name(const Unit* text, unsigned long length, int radix, bool throw_on_range_error);
KESTA_INTEGER_PARSERS(KESTA_DECLARE_PARSER)
#undef KESTA_DECLARE_PARSER

// The white space that the parsers skip: tab to carriage return, and the blank.
template <class Unit>
constexpr bool is_space(Unit unit) {
    return unit == ' ' || (unit >= '\t' && unit <= '\r');
}

// Read as a stream does under the given locale, else under the program's. A number
// out of the type's range gives 0.
float str_to_float(const strings::ustring8& text, const std::locale& locale = std::locale());
double str_to_double(const strings::ustring8& text, const std::locale& locale = std::locale());
long double str_to_long_double(const strings::ustring8& text,
                               const std::locale& locale = std::locale());

// True for "yes", "on" and "true" in any case, and for a whole number other than 0.
bool str_to_bool(const strings::ustring16& text);

} // namespace KESTA_2_18::generic::convert
