// C := alpha * op(A) * op(B) + beta * C on the caller's arrays, strip of rows after strip of rows.
// A strip of A is copied to the stack first if it is transposed, or misaligned and read often.
// A trait `K` describes the kernel:
//
//     S, NV, NC              its vectors, and its full tile
//     order(vectors, cols)   the order of the sums in the tile of that shape
//     copy_above, copy_mask  A is copied for more columns than this, if its address or its
//                            leading dimension in bytes has one of these bits
//     ahead                  the distances of its prefetches
#pragma once

#include "kernels/dgemm/strips.h"
#include "kernels/dgemm/tile.h"
#include "kernels/dgemm/wide/routines.h"

#include <utility>

namespace vorn {
namespace {

struct UnpackedDistances {
    int a_columns;    // in A where it lies
    int panel_bytes;  // in its copy
    int b_bytes;      // in B as stored
    int b_rows;       // in a transposed B
    Fetch next_fetch; // for the next strip of A
    Fetch c_fetch;
    int c_groups = 0; // all of C at once, so long before the end; 0: a column in each last group
};

template <class K>
constexpr Schedule unpacked_schedule(int vectors, int cols, bool b_rows) {
    constexpr int lanes = K::S::W;
    constexpr UnpackedDistances ahead = K::ahead;
    return {.group = 8,
            .a = {0, Fetch::first_level, true},
            .b = {b_rows ? 24 : ahead.b_bytes, Fetch::first_level, true},
            .c = {8 * (vectors * lanes - 1) % cache_line, ahead.c_fetch},
            .c_groups = ahead.c_groups ? ahead.c_groups : cols,
            .c_columns = ahead.c_groups ? cols : 1,
            .next = {56, ahead.next_fetch, true},
            .next_lines_per_group = int(ceil_div(8 * vectors * lanes, cache_line))};
}

using UnpackedTile = i64(i64 k, const Operands& at, const ScaledStore& store);

template <class K, int NV, int NC, bool BRows, bool Edge>
i64 unpacked_tile(i64 k, const Operands& at, const ScaledStore& store) {
    constexpr Order order = K::order(NV, NC);
    constexpr Schedule schedule = unpacked_schedule<K>(NV, NC, BRows);
    return tile<typename K::S, NV, NC, order, BRows, Edge, schedule>(k, at, store);
}

// Only the full strip has tiles without a mask: every other comes once in a call.
template <class K, bool BRows, int... I>
UnpackedTile* tile_for(i64 rows, i64 cols, std::integer_sequence<int, I...>) {
    constexpr int masked = K::NV * K::NC;
    static constexpr UnpackedTile* tiles[] = {unpacked_tile<K, (I < masked ? I / K::NC + 1 : K::NV),
                                                            I % K::NC + 1, BRows, (I < masked)>...};
    const i64 row = rows == K::NV * K::S::W ? K::NV : (rows - 1) / K::S::W;
    return tiles[row * K::NC + cols - 1];
}

template <class K, bool Transposed>
[[gnu::noinline]] void fill_panel(int rows, i64 k, const double* a, i64 lda, double* panel,
                                  i64 height) {
    constexpr int full = K::NV * K::S::W;
    if (rows == full)
        pack_strip<typename K::S, Transposed, full>(full, k, a, lda, Copy{}, panel, full);
    else
        pack_strip<typename K::S, Transposed, full>(rows, k, a, lda, Copy{}, panel, height);
}

template <class K, bool TransA, bool TransB>
void unpacked_kernel(i64 m, i64 n, i64 k, const double* a, i64 lda, const double* b, i64 ldb,
                     const ScaledStore& store, double* c, i64 ldc) {
    constexpr int lanes = K::S::W, full = K::NV * lanes;
    constexpr i64 bytes = sizeof(double);
    constexpr auto shapes = std::make_integer_sequence<int, (K::NV + 1) * K::NC>{};
    if (n < 1)
        return;
    const bool copy =
        TransA ||
        (n > K::copy_above && ((reinterpret_cast<std::uintptr_t>(a) | lda * bytes) & K::copy_mask));
    const i64 steps = copy && k > 0 ? k : 0;
    constexpr i64 alignment_in_bits = 8 * cache_line;
    auto* panel =
        static_cast<double*>(__builtin_alloca_with_align(steps * full * bytes, alignment_in_bits));

    for (i64 i = 0; i < m; i += full) {
        const int rows = m - i < full ? int(m - i) : full, height = round_up(rows, lanes);
        const double* strip = a + (TransA ? i * lda : i);
        if (copy)
            fill_panel<K, TransA>(rows, k, strip, lda, panel, height);
        // The last strip asks for the first, with which the next call begins. A transposed A has no
        // such stream: it stands still on the panel.
        Operands at{.a = copy ? panel : strip,
                    .a_step = copy ? height : lda,
                    .b = b,
                    .b_step = ldb,
                    .c = c + i,
                    .ldc = ldc,
                    .last = rows - (height - lanes),
                    .a_further = copy ? K::ahead.panel_bytes
                                      : (K::ahead.a_columns * lda + lanes - 1) * bytes,
                    .b_further = K::ahead.b_rows * ldb * bytes,
                    .next = TransA         ? panel
                            : i + full < m ? strip + full
                                           : a,
                    .next_step = TransA ? 0 : lda * bytes};
        for (i64 j = 0; j < n; j += K::NC) {
            at.b = b + (TransB ? j : j * ldb);
            at.c = c + i + j * ldc;
            const i64 cols = n - j < K::NC ? n - j : K::NC;
            at.next_at = tile_for<K, TransB>(rows, cols, shapes)(k, at, store);
        }
    }
}

} // namespace
} // namespace vorn

#define VORN_UNPACKED_KERNEL(name, K, trans_a, trans_b, kind)                                      \
    void name(i64 m, i64 n, i64 k, const double* alpha, const double* a, i64 lda, const double* b, \
              i64 ldb, const double* beta, double* c, i64 ldc) {                                   \
        unpacked_kernel<K, trans_a, trans_b>(                                                      \
            m, n, k, a, lda, b, ldb, {kind, *alpha, kind == Beta::any ? *beta : 1}, c, ldc);       \
    }

// One group of a table, for the letters N, T and C of both operands.
#define VORN_UNPACKED_GROUP(nn, nt, tn, tt)                                                        \
    nn, nt, nullptr, nt, tn, tt, nullptr, tt, nullptr, nullptr, nullptr, nullptr, tn, tt, nullptr, \
        tt
