// A blocked solve multiplies by the reciprocals of the diagonal. Where one would be lost, it must
// divide instead.
#pragma once

#include "kernels/index.h"

#include <bit>
#include <cstring>
#include <limits>

namespace vorn::wide {

// Whether an entry is subnormal, so that its reciprocal may overflow, or finite and above 2^1022 in
// magnitude, so that its reciprocal is subnormal and may be flushed to zero. It looks at the bits:
// under denormals-are-zero, a comparison takes a subnormal for 0.
inline bool has_extreme_diagonal(const double* a, i64 order, i64 lda) {
    constexpr auto bits = [](double x) { return std::bit_cast<i64>(x); };
    constexpr i64 lowest = bits(0x1p-1022), highest = bits(0x1p1022),
                  infinite = bits(std::numeric_limits<double>::infinity());
    for (i64 i = 0; i < order; ++i) {
        i64 entry;
        std::memcpy(&entry, a + i * (lda + 1), sizeof entry);
        const i64 magnitude = entry & std::numeric_limits<i64>::max();
        if (magnitude > 0 && magnitude < infinite && (magnitude < lowest || magnitude > highest))
            return true;
    }
    return false;
}

} // namespace vorn::wide
