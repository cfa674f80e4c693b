// The limits of the double-precision routines: multiplications and additions in registers alone.
// The caller sees to it that the processor has the instructions.
#pragma once

#include "loops/loops.h"
#include "peak.h"

namespace vorn::peak {

// Long enough for the clock, short enough to fit between two interruptions: about a millisecond.
constexpr i64 LOOP_TURNS = 400'000;

inline Work multiply_add_limit(void (*loop)(i64), int lanes) {
    return {2.0 * lanes * LOOP_SUMS * LOOP_TURNS, [loop] { loop(LOOP_TURNS); }};
}

inline Work mul_add_128() {
    return multiply_add_limit(mul_add_128_loop, 2);
}
inline Work mul_add_256() {
    return multiply_add_limit(mul_add_256_loop, 4);
}
inline Work fma_256() {
    return multiply_add_limit(fma_256_loop, 4);
}
inline Work fma_512() {
    return multiply_add_limit(fma_512_loop, 8);
}

} // namespace vorn::peak
