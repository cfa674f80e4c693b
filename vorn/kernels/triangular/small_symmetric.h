// The product with a symmetric matrix, a column of C at a time. See small.h for `Dots`.
#pragma once

#include "kernels/triangular/columns.h"

namespace vorn {
namespace {

struct SymmetricCall {
    bool left, upper;
    i64 m, n;
    double alpha, beta;
    Input a, b;
    Output c;

    // beta * C(i, j) + x
    double with_old(double x, i64 i, i64 j) const {
        return beta == 0 ? x : Scalar::fma(beta, *c.at(i, j), x);
    }
};

// For at least one term: the second product comes first.
inline double short_dot(const double* x, const double* y, i64 count) {
    if (count == 1)
        return x[0] * y[0];
    double sum = Scalar::fma(x[0], y[0], x[1] * y[1]);
    for (i64 p = 2; p < count; ++p)
        sum = Scalar::fma(x[p], y[p], sum);
    return sum;
}

// The first value of C(i, j) for a left A of order 3, 4 or 5, from the diagonal and the rows beside
// it. These orders are rounded in ways of their own, the same on all paths.
inline double short_row(const SymmetricCall& call, i64 i, i64 j, Rows beside) {
    const auto [first, count] = beside;
    const double alpha = call.alpha, factor = alpha * *call.b.at(i, j), diagonal = *call.a.at(i, i);
    const double own = call.with_old(factor * diagonal, i, j);
    const double *x = call.a.at(first, i), *y = call.b.at(first, j);
    if (count == 0)
        return own;
    if (call.m == 4 && count == 3 && !call.upper)
        return own + Scalar::fma(alpha, short_dot(x, y, 2), x[2] * y[2] * alpha);
    const double sum = short_dot(x, y, count);
    if (call.m == 3 && count == 2)
        return own + alpha * sum;
    const bool diagonal_last =
        call.beta == 0 ? !(call.m == 5 && count == 3 && call.upper) : count == 4;
    return diagonal_last ? Scalar::fma(factor, diagonal, call.with_old(alpha * sum, i, j))
                         : Scalar::fma(sum, alpha, own);
}

// The stored part of A's column i serves twice: as that column, and as row i.
template <class Dots>
void symmetric_from_left(const SymmetricCall& call, i64 j) {
    const Triangle triangle{call.upper, call.m};
    for (i64 step = 0; step < call.m; ++step) {
        const i64 i = triangle.growing(step);
        const auto [first, count] = triangle.beside(i);
        const Input column = call.a.from(first, i);
        const double factor = call.alpha * *call.b.at(i, j);
        add_column<typename Dots::S>(count, column, factor, call.c.from(first, j));
        if (call.m >= 3 && call.m <= 5) {
            *call.c.at(i, j) = short_row(call, i, j, {first, count});
        } else {
            const double sum =
                Dots::template dot<Dots::symmetric>(0, column, call.b.from(first, j), count);
            *call.c.at(i, j) = call.with_old(factor * *call.a.at(i, i), i, j) + call.alpha * sum;
        }
    }
}

template <class S>
void symmetric_from_right(const SymmetricCall& call, i64 j) {
    const Output own = call.c.from(0, j);
    const double factor = call.alpha * *call.a.at(j, j);
    for_vectors<S>(call.m, [&](i64 i, int lanes) {
        auto sum = call.b.load<S>(i, j, lanes) * factor;
        if (call.beta != 0)
            sum = S::fma(S::all(call.beta), own.load<S>(i, 0, lanes), sum);
        own.store<S>(i, 0, sum, lanes);
    });
    const Strided column{call.a.at(0, j), 1}, row{call.a.at(j, 0), call.a.distance};
    add_columns<S>(call.m, j, call.b, call.alpha, call.upper ? column : row, own);
    add_columns<S>(call.m, call.n - 1 - j, call.b.from(0, j + 1), call.alpha,
                   (call.upper ? row : column).from(j + 1), own);
}

template <class Dots>
void dsymm_small(const SymmetricCall& call) {
    if (call.m < 1)
        return;
    if (call.alpha == 0)
        return scale<typename Dots::S>(call.m, call.n, call.beta, call.c);
    for (i64 j = 0; j < call.n; ++j)
        call.left ? symmetric_from_left<Dots>(call, j)
                  : symmetric_from_right<typename Dots::S>(call, j);
}

} // namespace
} // namespace vorn
