#pragma once

#include "kernels/vector.h"
#include "loops/loops.h"

namespace vorn::peak {
namespace {

// The empty asm statements hide the values from the compiler, which would else multiply once, or
// not at all.
template <class S>
void multiply_add_loop(i64 turns) {
    typename S::V sums[LOOP_SUMS] = {}, x = S::all(1.0), y = S::all(0.5);
    for (; turns > 0; --turns)
#pragma GCC unroll 32
        for (auto& sum : sums) {
            asm volatile("" : "+v"(x));
            sum = madd<S, S::has_fma>(x, y, sum);
            asm volatile("" : "+v"(sum));
        }
}

template <class S>
void read_loop(const double* x, i64 count) {
#pragma GCC unroll 8
    for (i64 i = 0; i + S::W <= count; i += S::W)
        asm volatile("" : : "v"(S::load(x + i)));
}

} // namespace
} // namespace vorn::peak
