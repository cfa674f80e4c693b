// Panels: a block of op(A) or op(B), copied so that a tile reads it from front to back. Its lines
// (the rows of A, the columns of B) are cut into strips, and a strip holds the values of its lines
// step after step.
//
//     pack<S, false>(DenseStrips<12>{}, m, k, a, lda, Times{alpha}, panel);
#pragma once

#include "kernels/cut.h"
#include "kernels/stream.h"
#include "kernels/vector.h"

namespace vorn {
namespace {

// Line `first + i` of step p lies at element `place + p * Width + i` of the panel.
template <int Count, int Width = Count>
struct Strip {
    static constexpr int lines = Count, width = Width;
    i64 first, place;
};

// A class of Strips tells the packer and the kernel alike how a panel is laid out: its `each`
// visits the strips of `lines` lines and `depth` steps. These follow `cut` and lie back to back.
template <int Full>
struct DenseStrips {
    template <class Visit>
    [[gnu::always_inline]] void each(i64 lines, i64 depth, Visit&& visit) const {
        cut<Full>(lines, [&](i64 first, auto count) {
            visit(Strip<decltype(count)::value>{first, first * depth});
        });
    }
};

// A Value says what a panel gets for the elements of its source: `load` gives it for n adjacent
// ones. The first two use no arithmetic, so they keep the bits of a NaN.
struct Copy {
    template <class S>
    typename S::V load(const double* x, int n) const {
        return n < S::W ? S::load(x, n) : S::load(x);
    }
};

struct Negate {
    template <class S>
    typename S::V load(const double* x, int n) const {
        return -Copy{}.load<S>(x, n);
    }
};

struct Times {
    double factor;
    template <class S>
    typename S::V load(const double* x, int n) const {
        return S::mul(S::all(factor), Copy{}.load<S>(x, n));
    }
};

struct CopySchedule {
    Stream source{}, panel{};
};

template <class S>
[[gnu::always_inline]] inline void store_first(double* to, typename S::V x, int n) {
    n < S::W ? S::store(to, x, n) : S::store(to, x);
}

// Up to W steps of up to W lines that run along the depth.
template <class S, CopySchedule P>
[[gnu::always_inline]] inline void pack_square(int lines, int steps, const auto* x, i64 ld,
                                               auto value, double* to, i64 width) {
    typename S::V square[S::W];
#pragma GCC unroll 8
    for (int i = 0; i < S::W; ++i) {
        square[i] = S::all(0.0);
        if (i < lines) {
            ask_for<P.source>(x + i * ld, 1);
            square[i] = value.template load<S>(x + i * ld, steps);
        }
    }
    S::transpose(square);
#pragma GCC unroll 8
    for (int p = 0; p < S::W; ++p)
        if (p < steps) {
            ask_for<P.panel>(to + p * width, 1);
            store_first<S>(to + p * width, square[p], lines);
        }
}

// One strip of up to Most lines. Line i of step p is x[i + p * ld], or with Transposed
// x[p + i * ld]. Nothing else is read, and nothing written beside the lines.
template <class S, bool Transposed, int Most, CopySchedule P = CopySchedule{}>
[[gnu::always_inline]] inline void pack_strip(int lines, i64 depth, const auto* x, i64 ld,
                                              auto value, double* to, i64 width) {
    constexpr int W = S::W;
    const auto live = [lines](int first) { return lines - first < W ? lines - first : W; };
    if constexpr (Transposed) {
        i64 p = 0;
        for (; p + W <= depth; p += W)
#pragma GCC unroll 32
            for (int i = 0; i < Most; i += W)
                if (i < lines)
                    pack_square<S, P>(live(i), W, x + p + i * ld, ld, value, to + p * width + i,
                                      width);
        if (p < depth)
            for (int i = 0; i < lines; i += W)
                pack_square<S, CopySchedule{}>(live(i), int(depth - p), x + p + i * ld, ld, value,
                                               to + p * width + i, width);
    } else {
        for (i64 p = 0; p < depth; ++p, x += ld, to += width) {
            ask_for<P.source>(x, 1);
            ask_for<P.panel>(to, Most * sizeof(double));
#pragma GCC unroll 32
            for (int i = 0; i < Most; i += W)
                if (i < lines)
                    store_first<S>(to + i, value.template load<S>(x + i, live(i)), live(i));
        }
    }
}

// Out of line: the panels of A and B share their narrow strips.
template <class S, bool Transposed, int Count, int Width, CopySchedule P>
[[gnu::noinline]] void pack_strip_of(i64 depth, const auto* x, i64 ld, auto value, double* to) {
    pack_strip<S, Transposed, Count, P>(Count, depth, x, ld, value, to, Width);
}

// A whole panel. With Transposed, the source's lines run along the depth.
template <class S, bool Transposed, CopySchedule P = CopySchedule{}>
void pack(const auto& strips, i64 lines, i64 depth, const auto* x, i64 ld, auto value,
          double* panel) {
    strips.each(lines, depth, [&]<int Count, int Width>(Strip<Count, Width> strip) {
        pack_strip_of<S, Transposed, Count, Width, P>(
            depth, x + strip.first * (Transposed ? ld : 1), ld, value, panel + strip.place);
    });
}

} // namespace
} // namespace vorn
