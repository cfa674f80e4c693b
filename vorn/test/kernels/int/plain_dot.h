// What the product steps of the integer kernels give, one pair of products at a time.
#pragma once

#include "kernels/index.h"

#include <algorithm>

namespace vorn::test {

// Wraps in 32 bits. Within the first `clamped` products, each pair's sum is clamped to 16 bits.
inline std::int32_t plain_dot(const int* a, const int* b, i64 k, i64 clamped) {
    i64 sum = 0;
    for (i64 p = 0; p < k; p += 2) {
        const i64 pair = i64(a[p]) * b[p] + (p + 1 < k ? a[p + 1] * b[p + 1] : 0);
        sum += p < clamped ? std::clamp<i64>(pair, INT16_MIN, INT16_MAX) : pair;
    }
    return std::int32_t(sum);
}

} // namespace vorn::test
