// Loops that touch no memory. The sources of this folder get instruction-set flags, so they follow
// the rules of the library's kernels.
#pragma once

#include "kernels/index.h"

namespace vorn::peak {

// Each turn adds one product to each of so many vectors: enough to hide an addition's latency, and
// few enough for 16 registers.
constexpr int LOOP_SUMS = 12;

void mul_add_128_loop(i64 turns);
void mul_add_256_loop(i64 turns);
void fma_256_loop(i64 turns);
void fma_512_loop(i64 turns);

} // namespace vorn::peak
