#pragma once

#include "kernels/int/steps.h"
#include "loops/loops.h"

namespace vorn::peak {
namespace {

// The empty asm statements hide the values from the compiler, as in doubles.h.
template <class Step>
void product_step_loop(i64 turns) {
    using S = typename Step::S;
    typename S::V sums[LOOP_SUMS] = {}, a = all_lanes<S>(0x0102'0304),
                  b = all_lanes<S>(0x0506'0708);
    for (; turns > 0; --turns)
#pragma GCC unroll 32
        for (auto& sum : sums) {
            asm volatile("" : "+v"(a), "+v"(b));
            sum = Step::step(sum, a, b);
            asm volatile("" : "+v"(sum));
        }
}

} // namespace
} // namespace vorn::peak
