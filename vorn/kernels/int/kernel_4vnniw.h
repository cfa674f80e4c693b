// The kernel of code path 6, over its instructions or a model of them. `Isa` has
//
//     V                                  16 lanes of 32 bits; V{} is zero
//     all(x), add(v, w)                  x in every lane; the wrapping sum
//     load(p, n), store(p, v, n)         the first n lanes; no other memory is touched
//     products(sums, a, b)               one step through both panels: each lane of each column's
//                                        sum gains four pairs of products, saturating after each
#pragma once

#include "kernels/int/layouts.h"
#include "kernels/int/members.h"
#include "kernels/stream.h"

namespace vorn {
namespace {

template <class Isa>
struct FourPairsForm {
    using A = std::int16_t;
    using B = std::int16_t;

    [[gnu::noinline]] static void multiply(i64 m, i64 n, i64 pairs, const A* a, const B* b,
                                           Destination into) {
        if (pairs < 1)
            return;
        const i64 steps = ceil_div(2 * pairs, step_depth), depth = steps * step_depth;
        ask_for<Stream{0}>(b, b_ahead);
        WordsA::strips(m, [&](i64 i, i64) {
            const int rows = int(std::min<i64>(lanes, m - i));
            auto next_a = reinterpret_cast<std::uintptr_t>(a + i * depth) + pairs * lanes * 4;
            WordsB::strips(n, [&](i64 j, auto cols) {
                tile<cols()>(rows, steps, a + i * depth, b + j * depth, into.from(i, j), next_a);
            });
        });
    }

private:
    using V = typename Isa::V;
    static constexpr int lanes = WordsA::width, step_depth = WordsB::unit;
    static constexpr int a_step_bytes = 2 * lanes * step_depth;

    // Distances in bytes, and steps before the end.
    static constexpr int a_ahead = 1280, b_ahead = 1792, b_far_ahead = 7168, into_column = 32;
    static constexpr int early_steps = 61, late_steps = 5;

    template <int W>
    [[gnu::noinline]] static void tile(int rows, i64 steps, const A* const strip, const B* b,
                                       const Destination& into, std::uintptr_t& next_a) {
        V sums[W] = {};
        const auto each = [&](auto visit) __attribute__((always_inline)) {
#pragma GCC unroll 28
            for (int j = 0; j < W; ++j)
                visit(sums[j], j);
        };
        const A* a = strip;
        const auto step = [&](i64 left) __attribute__((always_inline)) {
            prefetch_for<W>(left, strip, a, b, into, next_a);
            Isa::products(sums, a, b);
            a += lanes * step_depth, b += W * step_depth;
        };

        for (i64 left = steps; left > 1; --left)
            step(left);
        // Before the last step: it shows in the result if that saturates.
        if (into.row)
            each([&](V& sum, int) { sum = Isa::add(sum, Isa::load(into.row, rows)); });
        if (into.col)
            each([&](V& sum, int j) { sum = Isa::add(sum, Isa::all(into.col[j])); });
        step(1);
        each([&](V& sum, int j) {
            std::int32_t* const column = into.c + j * into.ldc;
            Isa::store(column, into.add ? Isa::add(sum, Isa::load(column, rows)) : sum, rows);
        });
    }

    // For a step, with so many left.
    template <int W>
    [[gnu::always_inline]] static void prefetch_for(i64 left, const A* strip, const A* a,
                                                    const B* b, const Destination& into,
                                                    std::uintptr_t& next_a) {
        constexpr int b_step_bytes = 2 * W * step_depth, late_columns = (W + 3) / 4;
        const auto column = [&](i64 j) { return 4 * j * into.ldc + into_column; };
        ask_for<Stream{b_ahead}>(b, b_step_bytes);
        if constexpr (W > 16)
            ask_for<Stream{b_far_ahead}>(b, b_step_bytes);
        if constexpr (W > 1) {
            prefetch<Fetch::third_level>(next_a);
            next_a += cache_line / 2;
        }
        if (left > late_steps) {
            ask_for<Stream{a_ahead}>(a, a_step_bytes);
            if (left <= early_steps && (early_steps - left) / 2 < W)
                prefetch<Fetch::third_level>(into.c, column((early_steps - left) / 2));
        } else {
            // The next tile reads this strip again.
            const int late = int(late_steps - left);
            ask_for<Stream{0}>(strip, a_step_bytes, late * a_step_bytes);
            for (int j = late * late_columns; j < (late + 1) * late_columns && j < W; ++j)
                prefetch(into.c, column(j));
        }
    }
};

} // namespace
} // namespace vorn
