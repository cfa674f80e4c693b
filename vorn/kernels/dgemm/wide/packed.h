// The packed products of code paths 7, 6 and 5: each path's trait for `panel_kernel`, and the
// forms of its named copies and kernels. Beside what that kernel asks for, a trait has the register
// block `m_r` x `n_r` and the prefetches of its copies.
#pragma once

#include "kernels/dgemm/panel_kernel.h"

namespace vorn {
namespace {

#ifdef __AVX512F__
struct Avx512Packed {
    using S = Avx512;
    static constexpr int m_r = 24, n_r = 8, b_lines_per_strip = 0;
    static constexpr CopySchedule copy_schedule{};

    static constexpr Order order(int, int) { return one_fused_chain; }
    static constexpr Schedule schedule(int rows, int cols) {
        const bool full = rows == m_r;
        return {.group = 4,
                .a = full ? Stream{} : Stream{128},
                .b = cols > 1 ? Stream{512} : Stream{},
                .c = {56, Fetch::write},
                .c_groups = 32,
                .next = full ? Stream{0, Fetch::third_level} : Stream{},
                .next_lines_per_tile = 2,
                .next_lines_per_group = 1};
    }
};

struct Avx512ZepPacked {
    using S = Avx512;
    static constexpr int m_r = 8, n_r = 28, b_lines_per_strip = 56;
    static constexpr CopySchedule copy_schedule{.source = {128}, .panel = {512, Fetch::write}};

    static constexpr Order order(int, int) { return one_fused_chain; }
    static constexpr Schedule schedule(int, int cols) {
        const bool wide = cols >= 16;
        return {.group = 8,
                .a = cols == n_r ? Stream{896} : Stream{},
                .b = {3328},
                .c = {56},
                .c_groups = wide ? 10 : 0,
                .c_columns = 4,
                .next = wide ? Stream{896, Fetch::third_level} : Stream{},
                .next_lines_per_group = 2};
    }
};
#endif

#ifdef __FMA__
// Small tiles split their sums to keep the units busy. Strict ones don't: there an element's bits
// don't depend on the tile into which it falls.
template <bool Strict>
struct Avx2Packed {
    using S = Avx2;
    static constexpr int m_r = 12, n_r = 4, b_lines_per_strip = 0;
    static constexpr CopySchedule copy_schedule{};

    static constexpr Order order(int rows, int cols) {
        if (!Strict && cols == 1 && (rows == 8 || rows == 4))
            return {.chains = 4, .turn = 4, .fused = true, .join = {1, 2}};
        if (!Strict && (rows == 1 || (rows == 2 && cols == 1) || (rows == 4 && cols == 4)))
            return {.chains = 2, .turn = 4, .fused = true, .join = {1}};
        return one_fused_chain;
    }
    static constexpr Schedule schedule(int rows, int cols) {
        const bool large = rows >= 8 && cols == n_r;
        const bool with_a = rows > 1 && (cols == n_r || (cols == 2 && (rows == m_r || rows == 2)));
        const Stream c{rows == m_r ? 24 : 8 * (rows - 1)};
        return {.group = 4,
                .a = with_a ? Stream{704} : Stream{},
                .b = {640},
                .c_before = rows >= 4 || cols == n_r ? c : Stream{},
                .c = c,
                .c_groups = large && rows == m_r ? 34 : 0,
                .c_columns = n_r,
                .next = large ? Stream{0, Fetch::third_level} : Stream{},
                .next_lines_per_tile = rows / 2};
    }
};
#endif

// A NaN equals neither 1 nor -1, so it multiplies.
template <class K, int Full, bool Transposed>
void scaled_copy(i64 depth, i64 lines, const double* x, i64 ld, double scalar, double* panel) {
    const auto with = [&](auto value) {
        pack<typename K::S, Transposed, K::copy_schedule>(DenseStrips<Full>{}, lines, depth, x, ld,
                                                          value, panel);
    };
    if (scalar == 1)
        with(Copy{});
    else if (scalar == -1)
        with(Negate{});
    else
        with(Times{scalar});
}

} // namespace
} // namespace vorn

#define VORN_PANEL_COPY(name, K, full, transposed)                                                 \
    void name(const i64* depth, const i64* lines, const double* x, const i64* ld,                  \
              const double* scalar, double* panel, const i64*) {                                   \
        scaled_copy<K, K::full, transposed>(*depth, *lines, x, *ld, *scalar, panel);               \
    }

#define VORN_PACKED_KERNEL(name, K, beta)                                                          \
    void name(const i64* m, const i64* n, const i64* k, const double*, const double* a,            \
              const double* b, double* c, i64 ldc) {                                               \
        panel_kernel<K>(DenseStrips<K::m_r>{}, DenseStrips<K::n_r>{}, *m, *n, *k, a, b, c, ldc,    \
                        {.add = beta == Beta::one});                                               \
    }
