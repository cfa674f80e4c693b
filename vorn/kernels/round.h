// The two ways in which integer results leave the range of 32 bits: what was computed in floating
// point saturates, sums of integers wrap.
#pragma once

#include <cstdint>
#include <limits>

namespace vorn {
namespace {

// Towards zero. NaN gives the lowest value, as the processor's own conversion does.
constexpr std::int32_t truncate_to_int32(double x) {
    using Limits = std::numeric_limits<std::int32_t>;
    if (x >= Limits::max())
        return Limits::max();
    return x > Limits::min() ? std::int32_t(x) : Limits::min();
}

// Halves go away from zero.
constexpr std::int32_t round_to_int32(double x) {
    return truncate_to_int32(x >= 0 ? x + 0.5 : x - 0.5);
}

constexpr std::int32_t wrapping_add(std::int32_t x, std::int32_t y) {
    return std::int32_t(std::uint32_t(x) + std::uint32_t(y));
}
constexpr std::int32_t wrapping_mul(std::int32_t x, std::int32_t y) {
    return std::int32_t(std::uint32_t(x) * std::uint32_t(y));
}

} // namespace
} // namespace vorn
