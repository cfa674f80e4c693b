// The prefetches that run ahead of one operand of a loop.
#pragma once

#include "kernels/prefetch.h"

namespace vorn {
namespace {

constexpr int cache_line = 64;

// Without a distance there is no stream.
struct Stream {
    int ahead = -1; // bytes
    Fetch fetch = Fetch::first_level;
    bool strided = false; // the operand's steps don't lie back to back
};

// Asks for as many lines as `bytes` fill, at the stream's distance from `position` and `further`.
template <Stream P>
[[gnu::always_inline]] inline void ask_for(const void* position, int bytes, i64 further = 0) {
    if constexpr (P.ahead >= 0) {
#pragma GCC unroll 32
        for (int at = 0; at < bytes; at += cache_line)
            prefetch<P.fetch>(position, further + P.ahead + at);
    }
}

// The same for step `s` of an unrolled group, whose steps read Bytes each. Where they lie back to
// back, the group asks for each line once.
template <Stream P, int Bytes>
[[gnu::always_inline]] inline void ask_for_step(const void* position, int s, i64 further = 0) {
    const int asked = P.strided ? 0 : -s * Bytes & (cache_line - 1);
#pragma GCC unroll 32
    for (int at = 0; at < Bytes; at += cache_line)
        if (asked + at < Bytes)
            ask_for<P>(position, 1, further + asked + at);
}

} // namespace
} // namespace vorn
