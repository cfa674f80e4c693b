// C := A * B or C + A * B for a panel of A and one of B: a tile for each pair of their strips.
// Alpha is in the panel of A already. A trait `K` describes the kernel:
//
//     S                       its vectors
//     order(rows, cols)       the order of the sums in the tile of that shape
//     schedule(rows, cols)    that tile's prefetches
//     b_lines_per_strip       the lines at the front of B that each strip of A begins by asking for
#pragma once

#include "kernels/dgemm/strips.h"
#include "kernels/dgemm/tile.h"

namespace vorn {
namespace {

// Out of line, and by the order rather than by K: kernels that agree in a shape share its code.
template <class S, class AStrip, class BStrip, Order O, Schedule P>
[[gnu::noinline]] i64 panel_tile(i64 k, const double* a, const double* b, double* c, i64 ldc,
                                 auto store, i64 next_at) {
    constexpr int vectors = ceil_div(AStrip::lines, S::W), rest = AStrip::lines % S::W;
    return tile<S, vectors, BStrip::lines, O, true, rest != 0, P>(
        k,
        {.a = a,
         .a_step = AStrip::width,
         .b = b,
         .b_step = BStrip::width * b_lanes<S>,
         .c = c,
         .ldc = ldc,
         .last = rest,
         .next = a + k * AStrip::width,
         .next_at = next_at},
        store);
}

template <class K>
void panel_kernel(const auto& a_strips, const auto& b_strips, i64 m, i64 n, i64 k, const double* a,
                  const double* b, double* c, i64 ldc, Store store) {
    a_strips.each(m, k, [&]<class AStrip>(AStrip rows) {
        ask_for<Stream{0}>(b, K::b_lines_per_strip * cache_line);
        i64 next_at = 0;
        b_strips.each(n, k, [&]<class BStrip>(BStrip cols) {
            constexpr Order order = K::order(AStrip::lines, BStrip::lines);
            constexpr Schedule schedule = K::schedule(AStrip::lines, BStrip::lines);
            next_at = panel_tile<typename K::S, AStrip, BStrip, order, schedule>(
                k, a + rows.place, b + cols.place, c + rows.first + cols.first * ldc, ldc, store,
                next_at);
        });
    });
}

} // namespace
} // namespace vorn
