// Loops that show one limit each. The sources of this folder get instruction-set flags, so they
// follow the rules of the library's kernels.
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

// These only load an array, from front to back.
void read_128_loop(const double* x, i64 count);
void read_256_loop(const double* x, i64 count);
void read_512_loop(const double* x, i64 count);

// The product steps of the integer kernels, by the bits of their vectors.
using StepLoop = void(i64 turns);
StepLoop byte_pairs_128_loop, word_pairs_128_loop, byte_pairs_128_vex_loop, word_pairs_128_vex_loop,
    byte_pairs_256_loop, word_pairs_256_loop, byte_dots_256_loop, word_dots_256_loop,
    byte_pairs_512_loop, word_pairs_512_loop, byte_dots_512_loop, word_dots_512_loop;

} // namespace vorn::peak
