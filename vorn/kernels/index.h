// The library counts rows, columns and distances in 64 bits.
#pragma once

#include <cstdint>

namespace vorn {

using i64 = std::int64_t;

namespace {

// Both for a count that isn't negative and a positive unit.
constexpr i64 ceil_div(i64 count, i64 unit) {
    return (count + unit - 1) / unit;
}
constexpr i64 round_up(i64 count, i64 unit) {
    return ceil_div(count, unit) * unit;
}

// The first boundary at or behind an address; the boundary is a power of two.
inline char* align_up(void* address, std::uintptr_t boundary) {
    const auto number = reinterpret_cast<std::uintptr_t>(address);
    return reinterpret_cast<char*>((number + boundary - 1) & ~(boundary - 1));
}

// Whether a letter argument is this capital or its lower case.
constexpr bool is_letter(char argument, char capital) {
    return (argument & ~0x20) == capital;
}

} // namespace
} // namespace vorn
