// The solve and the multiplication with a triangle, in B itself. See small.h for `Dots`.
#pragma once

#include "kernels/triangular/columns.h"

namespace vorn {
namespace {

struct TriangularCall {
    bool left, upper, transposed, unit;
    i64 m, n;
    double alpha;
    Input a;
    Output b;

    Triangle triangle() const { return {upper, left ? m : n}; }
    Input b_from(i64 i, i64 j) const { return {b.at(i, j), b.distance}; }
    double times_diagonal(double x, i64 i) const { return unit ? x : x * *a.at(i, i); }
    double over_diagonal(double x, i64 i) const { return unit ? x : x / *a.at(i, i); }
};

// On the left side, each column j of B is a problem of its own.
template <class Dots>
void solve_from_left(const TriangularCall& call, i64 j) {
    using S = typename Dots::S;
    const Triangle triangle = call.triangle();
    const Output x = call.b.from(0, j);
    if (!call.transposed)
        scale<S>(call.m, 1, call.alpha, x);
    for (i64 step = 0; step < call.m; ++step) {
        const i64 i = call.transposed ? triangle.growing(step) : triangle.shrinking(step);
        const auto [first, count] = triangle.beside(i);
        const Input column = call.a.from(first, i);
        double& own = *x.at(i);
        if (call.transposed)
            own = Dots::template dot<Dots::alone>(call.alpha * own, Negated{column},
                                                  call.b_from(first, j), count);
        own = call.over_diagonal(own, i);
        if (!call.transposed)
            add_column<S>(count, column, -own, x.from(first));
    }
}

template <class S>
void solve_from_right(const TriangularCall& call) {
    const Triangle triangle = call.triangle();
    const i64 m = call.m;
    for (i64 step = 0; step < call.n; ++step) {
        const i64 j = call.transposed ? triangle.shrinking(step) : triangle.growing(step);
        const auto [first, count] = triangle.beside(j);
        const Output own = call.b.from(0, j);
        if (!call.transposed) {
            scale<S>(m, 1, call.alpha, own);
            add_columns<S>(m, count, call.b_from(0, first), -1, {call.a.at(first, j), 1}, own);
        }
        if (!call.unit)
            change_column<S>(m, own,
                             [diagonal = *call.a.at(j, j)](auto v) { return v / diagonal; });
        if (call.transposed) {
            // The others are unscaled yet, so alpha comes last.
            for (i64 l = first; l < first + count; ++l)
                add_column<S>(m, call.b_from(0, j), -*call.a.at(l, j), call.b.from(0, l));
            scale<S>(m, 1, call.alpha, own);
        }
    }
}

template <class Dots>
void multiply_from_left(const TriangularCall& call, i64 j) {
    const Triangle triangle = call.triangle();
    const Output x = call.b.from(0, j);
    for (i64 step = 0; step < call.m; ++step) {
        const i64 i = call.transposed ? triangle.shrinking(step) : triangle.growing(step);
        const auto [first, count] = triangle.beside(i);
        const Input column = call.a.from(first, i);
        double& own = *x.at(i);
        if (call.transposed) {
            own = call.alpha * Dots::template dot<Dots::alone>(call.times_diagonal(own, i), column,
                                                               call.b_from(first, j), count);
        } else if (own != 0) {
            const double factor = call.alpha * own;
            add_column<typename Dots::S>(count, column, factor, x.from(first));
            own = call.times_diagonal(factor, i);
        }
    }
}

template <class S>
void multiply_from_right(const TriangularCall& call) {
    const Triangle triangle = call.triangle();
    const i64 m = call.m;
    for (i64 step = 0; step < call.n; ++step) {
        const i64 j = call.transposed ? triangle.growing(step) : triangle.shrinking(step);
        const auto [first, count] = triangle.beside(j);
        const Output own = call.b.from(0, j);
        const double factor = call.times_diagonal(call.alpha, j);
        if (call.transposed) {
            for (i64 l = first; l < first + count; ++l)
                add_column<S>(m, call.b_from(0, j), call.alpha * *call.a.at(l, j),
                              call.b.from(0, l));
            if (factor != 1)
                multiply_column<S>(m, factor, own);
        } else {
            multiply_column<S>(m, factor, own);
            add_columns<S>(m, count, call.b_from(0, first), call.alpha, {call.a.at(first, j), 1},
                           own);
        }
    }
}

template <class Dots>
void dtrsm_small(const TriangularCall& call) {
    if (call.alpha == 0)
        return scale<typename Dots::S>(call.m, call.n, 0, call.b);
    if (!call.left)
        return solve_from_right<typename Dots::S>(call);
    for (i64 j = 0; j < call.n; ++j)
        solve_from_left<Dots>(call, j);
}

template <class Dots>
void dtrmm_small(const TriangularCall& call) {
    if (call.alpha == 0)
        return scale<typename Dots::S>(call.m, call.n, 0, call.b);
    if (!call.left)
        return multiply_from_right<typename Dots::S>(call);
    for (i64 j = 0; j < call.n; ++j)
        multiply_from_left<Dots>(call, j);
}

} // namespace
} // namespace vorn
