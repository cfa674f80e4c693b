// Floating numbers as integers, with a result for every number.

#pragma once

#include <concepts>
#include <limits>

namespace KESTA_2_18::generic::convert {

// Drops the fraction. A number that the signed type can't hold, and a NaN, gives the
// type's lowest value.
template <std::signed_integral Integer, std::floating_point Float>
constexpr Integer truncated(Float value) {
    constexpr Integer lowest = std::numeric_limits<Integer>::min();
    constexpr Float limit = -static_cast<Float>(lowest); // a power of two, so it is exact
    return value > -limit && value < limit ? static_cast<Integer>(value) : lowest;
}

} // namespace KESTA_2_18::generic::convert
