// Panels whose strips are filled up with zeros, so that their kernels need no edges, and the forms
// of the named copies. A trait `K` describes a family's panels:
//
//     S                       its vectors
//     StripsOfA, StripsOfB    how the lines are cut
//     k_r                     the depth is filled to a multiple of this
#pragma once

#include "kernels/dgemm/narrow/routines.h"
#include "kernels/dgemm/narrow/spaced_strips.h"

namespace vorn {
namespace {

// Those of `Strips` with at least so many lines. The lines behind them are somebody else's.
template <class Strips, int Least>
struct Whole {
    Strips all{};

    template <class Visit>
    [[gnu::always_inline]] void each(i64 lines, i64 depth, Visit&& visit) const {
        all.each(lines / Least * Least, depth, [&]<class Shape>(Shape strip) {
            if constexpr (Shape::lines >= Least)
                visit(strip);
        });
    }
};

// Dense strips don't read the stride.
template <class Strips>
Strips strips_at(const i64* stride) {
    if constexpr (requires { &Strips::stride; })
        return {*stride};
    else
        return {};
}

template <class S, bool Transposed, class Shape, CopySchedule P = CopySchedule{}>
void fill_strip(i64 depth, i64 filled_depth, const auto* x, i64 ld, auto value, double* to) {
    const i64 first_zero = Shape::lines < Shape::width ? 0 : depth * Shape::width;
    if (const i64 zeros = filled_depth * Shape::width - first_zero; zeros > 0)
        std::memset(to + first_zero, 0, zeros * sizeof(double));
    pack_strip_of<S, Transposed, Shape::lines, Shape::width, P>(depth, x, ld, value, to);
}

// As `pack`, with the filling.
template <class K, bool Transposed, CopySchedule P = CopySchedule{}>
void fill_panel(const auto& strips, i64 lines, i64 depth, const auto* x, i64 ld, auto value,
                double* panel) {
    if (depth < 1)
        return;
    const i64 filled_depth = round_up(depth, K::k_r);
    strips.each(lines, filled_depth, [&]<class Shape>(Shape strip) {
        fill_strip<typename K::S, Transposed, Shape, P>(depth, filled_depth,
                                                        x + strip.first * (Transposed ? ld : 1), ld,
                                                        value, panel + strip.place);
    });
}

struct CopyCall {
    i64 rows, cols;
    const double* x;
    i64 ld;
    double* panel;
    const i64* stride = nullptr;
    const double* alpha = nullptr;
};

template <class K, char Letter>
void copy_a(const CopyCall& call, auto value) {
    fill_panel<K, Letter != 'N'>(strips_at<typename K::StripsOfA>(call.stride), call.rows,
                                 call.cols, call.x, call.ld, value, call.panel);
}

template <class K, char Letter>
void copy_a(const CopyCall& call) {
    copy_a<K, Letter>(call, Times{*call.alpha});
}

template <class K, char Letter>
void copy_b(const CopyCall& call) {
    fill_panel<K, Letter == 'N'>(strips_at<typename K::StripsOfB>(call.stride), call.cols,
                                 call.rows, call.x, call.ld, Copy{}, call.panel);
}

// An A that isn't transposed goes into strips of four in two parts: the whole strips, with the
// prefetches `K::copying`,
template <class K>
void copy_fours(const CopyCall& call) {
    fill_panel<K, false, K::copying>(Whole<typename K::StripsOfA, 4>{{*call.stride}}, call.rows,
                                     call.cols, call.x, call.ld, Times{*call.alpha}, call.panel);
}

// and, behind a named copy of those, the last rows.
template <class K, narrow::PanelCopy* CopyFours>
void copy_fours_and_rest(CopyCall call) {
    const i64 fours = call.rows / 4, whole = 4 * fours;
    CopyFours(&whole, &call.cols, call.x, &call.ld, call.panel, call.stride, call.alpha);
    call.rows -= whole, call.x += whole, call.panel += fours * *call.stride;
    copy_a<K, 'N'>(call);
}

} // namespace
} // namespace vorn

#define VORN_NARROW_COPY(name, ...)                                                                \
    void name(const i64* rows, const i64* cols, const double* x, const i64* ld, double* panel,     \
              const i64* stride, const double* alpha) {                                            \
        __VA_ARGS__({*rows, *cols, x, *ld, panel, stride, alpha});                                 \
    }

#define VORN_DENSE_COPY(name, ...)                                                                 \
    void name(const i64* rows, const i64* cols, const double* x, const i64* ld, double* panel,     \
              const double* alpha) {                                                               \
        __VA_ARGS__({*rows, *cols, x, *ld, panel, nullptr, alpha});                                \
    }
