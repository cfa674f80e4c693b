// The kernel on dense panels. Counted in bytes, 8-bit and 16-bit panels are the same, so a form is
// only a product step of kernels/int/steps.h and a shape of kernels/int/shapes.h.
#pragma once

#include "kernels/cut.h"
#include "kernels/int/members.h"
#include "kernels/int/shapes.h"
#include "kernels/int/steps.h"
#include "kernels/stream.h"

namespace vorn {
namespace {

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
            rows[i] = in_register(S::template spread<Size, lanes>(a + i * lanes * Size));
#pragma GCC unroll 8
        for (int j = 0; j < W; ++j) {
            const V column = broadcast<S, Size, W>(b, j);
#pragma GCC unroll 4
            for (int i = 0; i < height; ++i)
                sums_[j][i] = Step::step(sums_[j][i], rows[i], column);
        }
        a += R * Size, b += W * Size;
    }

    [[gnu::always_inline]] void store(const Destination into) {
        if (into.row)
            each([&](V& sum, int i, int) { sum += load(into.row + i); });
        if (into.col)
            each([&](V& sum, int, int j) { sum += std::uint32_t(into.col[j]); });
        if (into.add)
            each([&](V& sum, int i, int j) { sum += load(into.c + j * into.ldc + i); });
        each([&](V& sum, int i, int j) {
            S::template store<4 * lanes>(into.c + j * into.ldc + i, sum);
        });
    }

private:
    using S = typename Step::S;
    using V = typename S::V;
    static constexpr int lanes = R < S::bytes / 4 ? R : S::bytes / 4, height = R / lanes;

    static V load(const std::int32_t* p) {
        return S::template load<4 * lanes>(p);
    }

    // The compiler would else load it anew for each column.
    static V in_register(V v) {
        asm("" : "+v"(v));
        return v;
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
                                           Destination into) {
        const i64 depth = k * i64(sizeof(A));
        cut<shape.rows>(m, [&](i64 i, auto rows) {
            const auto* strip = reinterpret_cast<const char*>(a + i * k);
            auto far_a = reinterpret_cast<std::uintptr_t>(strip) +
                         shape.far_a.strips * rows * depth + shape.far_a.ahead;
            cut<shape.cols>(n, [&](i64 j, auto cols) {
                tile<rows(), cols()>(strip, reinterpret_cast<const char*>(b + j * k), depth,
                                     into.from(i, j), far_a);
            });
        });
    }

private:
    template <int R, int W>
    [[gnu::noinline]] static void tile(const char* a, const char* b, i64 depth,
                                       const Destination& into, std::uintptr_t& far_a) {
        Accumulators<Step, R, W> sums;
        const i64 passes = depth / shape.pass;
        std::uintptr_t far = far_a; // stays in a register
        // Pass 0 is the one that asks for the first column of C.
        const i64 end = passes < shape.c.lead ? passes : shape.c.lead;
        for (i64 pass = end - passes; pass < end; ++pass) {
            if (std::uint64_t(pass) < shape.c.rounds * W) [[unlikely]]
                prefetch_column<R>(into.c + std::uint64_t(pass) % W * into.ldc);
            prefetch<shape.far_a.fetch>(far);
            far += shape.far_a.step;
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
        sums.store(into);
    }

    // From the last row up. If the first lies in one more line, the strip above has fetched it.
    template <int R>
    [[gnu::always_inline]] static void prefetch_column(const std::int32_t* column) {
#pragma GCC unroll 4
        for (int row = R - 1; row >= 0; row -= cache_line / 4)
            prefetch<shape.c.fetch>(column, 4 * row);
    }
};

} // namespace
} // namespace vorn
