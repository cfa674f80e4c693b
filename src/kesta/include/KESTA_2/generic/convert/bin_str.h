// Numbers as strings of raw bytes, in the machine's byte order or a fixed one.
//
//     std::string bytes = big_endian::int32_to_bin_str(1); // 00 00 00 01
//     int value = big_endian::bin_str_to_int32(bytes);
//
// No program here uses it.

#pragma once

#include <algorithm>
#include <bit>
#include <cstring>
#include <string>

namespace KESTA_2_18::generic::convert {

namespace _private {

template <std::endian Order, class Value>
std::string pack(const Value& value) {
    std::string bytes(sizeof value, '\0');
    std::memcpy(bytes.data(), &value, sizeof value);
    if (Order != std::endian::native)
        std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

template <std::endian Order, class Value>
Value unpack(const char* bytes) {
    char ordered[sizeof(Value)];
    std::memcpy(ordered, bytes, sizeof ordered);
    if (Order != std::endian::native)
        std::reverse(ordered, ordered + sizeof ordered);
    return std::bit_cast<Value>(ordered);
}

template <std::endian Order, class Value>
Value unpack(const std::string& bytes) {
    return bytes.size() < sizeof(Value) ? Value() : unpack<Order, Value>(bytes.data());
}

} // namespace _private

// For each type a writer and two readers. A reader given a pointer trusts that the
// value's bytes are there; one given a string returns 0 if it is too short.
#define KESTA_BINARY_FORM(order, name, type)                                                       \
    inline std::string name##_to_bin_str(const type& value) {                                      \
        return _private::pack<std::endian::order>(value);                                          \
    }                                                                                              \
    inline type bin_str_to_##name(const char* bytes) {                                             \
        return _private::unpack<std::endian::order, type>(bytes);                                  \
    }                                                                                              \
    inline type bin_str_to_##name(const std::string& bytes) {                                      \
        return _private::unpack<std::endian::order, type>(bytes);                                  \
    }

#define KESTA_BINARY_FORMS(order)                                                                  \
    KESTA_BINARY_FORM(order, int16, short)                                                         \
    KESTA_BINARY_FORM(order, int32, int)                                                           \
    KESTA_BINARY_FORM(order, int64, long)                                                          \
    KESTA_BINARY_FORM(order, uint16, unsigned short)                                               \
    KESTA_BINARY_FORM(order, uint32, unsigned int)                                                 \
    KESTA_BINARY_FORM(order, uint64, unsigned long)                                                \
    KESTA_BINARY_FORM(order, float, float)                                                         \
    KESTA_BINARY_FORM(order, double, double)

KESTA_BINARY_FORMS(native)

namespace big_endian {
KESTA_BINARY_FORMS(big)
}

namespace little_endian {
KESTA_BINARY_FORMS(little)
}

#undef KESTA_BINARY_FORMS
#undef KESTA_BINARY_FORM

} // namespace KESTA_2_18::generic::convert
