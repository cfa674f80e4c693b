// The kernel on dense panels. Counted in bytes, 8-bit and 16-bit panels are the same, so a form is
// only a product step of kernels/int/steps.h and a shape: the largest tile and its prefetches.
#pragma once

#include "kernels/cut.h"
#include "kernels/dgemm/stream.h"
#include "kernels/int/members.h"
#include "kernels/int/steps.h"

namespace vorn {
namespace {

// A tile goes through the depth in passes. Distances are bytes.
struct Shape {
    int rows, cols;
    int pass;             // bytes of depth
    int a_ahead, b_ahead; // each pass asks for as much as it reads, this far ahead

    // Meanwhile a later strip of A is fetched, one address a pass.
    Fetch far_fetch;
    int far_strips, far_ahead, far_step;

    // So many passes before the end, each asks for one column of C, `c_rounds` times round.
    Fetch c_fetch;
    int c_lead, c_rounds;
};

constexpr Shape shape_48x8(int far_strips) {
    return {.rows = 48,
            .cols = 8,
            .pass = 16,
            .a_ahead = 320,
            .b_ahead = 256,
            .far_fetch = Fetch::first_level,
            .far_strips = far_strips,
            .far_ahead = 320,
            .far_step = 64,
            .c_fetch = Fetch::write,
            .c_lead = 16,
            .c_rounds = 2};
}

constexpr Shape shape_4_columns(int rows, int c_lead) {
    return {.rows = rows,
            .cols = 4,
            .pass = 16,
            .a_ahead = 704,
            .b_ahead = 384,
            .far_fetch = Fetch::second_level,
            .far_strips = 1,
            .far_ahead = 704,
            .far_step = 8,
            .c_fetch = Fetch::write,
            .c_lead = c_lead,
            .c_rounds = 1};
}

constexpr Shape bytes_48x8 = shape_48x8(2), words_48x8 = shape_48x8(1);
constexpr Shape any_24x4 = shape_4_columns(24, 36);
constexpr Shape bytes_16x4 = shape_4_columns(16, 20), words_16x4 = shape_4_columns(16, 36);
constexpr Shape any_16x2{.rows = 16,
                         .cols = 2,
                         .pass = 8,
                         .a_ahead = 512,
                         .b_ahead = 128,
                         .far_fetch = Fetch::second_level,
                         .far_strips = 1,
                         .far_ahead = 512,
                         .far_step = 4,
                         .c_fetch = Fetch::first_level,
                         .c_lead = 8,
                         .c_rounds = 1};

// The sums of R rows and W columns. Every loop over them is unrolled, or they would leave their
// registers.
template <class Step, int R, int W>
class Accumulators {
public:
    // The next Size bytes of depth.
    template <int Size>
    [[gnu::always_inline]] void multiply(const char*& a, const char*& b) {
        V rows[height];
#pragma GCC unroll 4
        for (int i = 0; i < height; ++i)
            rows[i] = S::template spread<Size, lanes>(a + i * lanes * Size);
#pragma GCC unroll 8
        for (int j = 0; j < W; ++j) {
            const V column = all_lanes<S>(load_lane<Size>(b + j * Size));
#pragma GCC unroll 4
            for (int i = 0; i < height; ++i)
                sums_[j][i] = Step::step(sums_[j][i], rows[i], column);
        }
        a += R * Size, b += W * Size;
    }

    [[gnu::always_inline]] void store(const Target target) {
        if (target.row)
            each([&](V& sum, int i, int) { sum += load(target.row + i); });
        if (target.col)
            each([&](V& sum, int, int j) { sum += std::uint32_t(target.col[j]); });
        if (target.add)
            each([&](V& sum, int i, int j) { sum += load(target.c + j * target.ldc + i); });
        each([&](V& sum, int i, int j) {
            S::template store<4 * lanes>(target.c + j * target.ldc + i, sum);
        });
    }

private:
    using S = typename Step::S;
    using V = typename S::V;
    static constexpr int lanes = R < S::bytes / 4 ? R : S::bytes / 4, height = R / lanes;

    static V load(const std::int32_t* p) {
        return S::template load<4 * lanes>(p);
    }

    // With each vector, its first row and its column.
    [[gnu::always_inline]] void each(auto visit) {
#pragma GCC unroll 8
        for (int j = 0; j < W; ++j)
#pragma GCC unroll 4
            for (int i = 0; i < height; ++i)
                visit(sums_[j][i], i * lanes, j);
    }

    V sums_[W][height] = {};
};

template <class Step, const Shape& shape>
struct DenseForm {
    using A = typename Step::A;
    using B = typename Step::B;

    [[gnu::noinline]] static void multiply(i64 m, i64 n, i64 k, const A* a, const B* b,
                                           Target target) {
        const i64 depth = k * i64(sizeof(A));
        cut<shape.rows>(m, [&](i64 i, auto rows) {
            const auto* strip = reinterpret_cast<const char*>(a + i * k);
            auto far_a = reinterpret_cast<std::uintptr_t>(strip) + shape.far_strips * rows * depth +
                         shape.far_ahead;
            cut<shape.cols>(n, [&](i64 j, auto cols) {
                tile<rows(), cols()>(strip, reinterpret_cast<const char*>(b + j * k), depth,
                                     target.from(i, j), far_a);
            });
        });
    }

private:
    template <int R, int W>
    [[gnu::noinline]] static void tile(const char* a, const char* b, i64 depth,
                                       const Target& target, std::uintptr_t& far_a) {
        Accumulators<Step, R, W> sums;
        const i64 passes = depth / shape.pass;
        std::uintptr_t far = far_a;
        // Counts up from below 0, so that the columns of C are asked for from 0 on.
        const i64 end = passes < shape.c_lead ? passes : shape.c_lead;
        for (i64 pass = end - passes; pass < end; ++pass) {
            if (std::uint64_t(pass) < shape.c_rounds * W)
                prefetch_column<R>(target.c + std::uint64_t(pass) % W * target.ldc);
            prefetch<shape.far_fetch>(far);
            far += shape.far_step;
#pragma GCC unroll 4
            for (int group = 0; group < shape.pass / 4; ++group) {
                ask_for_step<Stream{shape.a_ahead}, 4 * R>(a, group);
                ask_for_step<Stream{shape.b_ahead}, 4 * W>(b, group);
                sums.template multiply<4>(a, b);
            }
        }
        far_a = far;
        for (i64 rest = depth % shape.pass; rest >= 4; rest -= 4)
            sums.template multiply<4>(a, b);
        if (depth & 2)
            sums.template multiply<2>(a, b);
        if (sizeof(A) == 1 && depth & 1)
            sums.template multiply<1>(a, b);
        sums.store(target);
    }

    // From the last row up. If the first lies in one more line, the strip above has fetched it.
    template <int R>
    [[gnu::always_inline]] static void prefetch_column(const std::int32_t* column) {
#pragma GCC unroll 4
        for (int row = R - 1; row >= 0; row -= cache_line / 4)
            prefetch<shape.c_fetch>(column, 4 * row);
    }
};

} // namespace
} // namespace vorn
