// The two operations that run down the columns of a result: scaling it, and adding multiples of
// other columns to it. Operands are views; a count below 1 does nothing.
//
//     scale<S>(m, n, beta, Dense{c, ldc});
//     update<S, 8, 2>(m, k, Dense{a, lda}, alpha, columns_of(transb, b, ldb), Dense{c, ldc});
#pragma once

#include "kernels/cut.h"
#include "kernels/view.h"

namespace vorn {
namespace {

// One element at a time, with the roundings of `S`: for a y whose elements may all be one.
template <class S>
struct OneLane : Scalar {
    static constexpr bool has_fma = S::has_fma;
};

// visit(i, lanes) for whole vectors of m rows, then for the rest.
template <class S, class Visit>
[[gnu::always_inline]] inline void for_vectors(i64 m, Visit&& visit) {
    i64 i = 0;
    for (; i + S::W <= m; i += S::W)
        visit(i, S::W);
    if (i < m)
        visit(i, int(m - i) % S::W);
}

// c := beta * c. Beta 0 stores +0.0 without reading c; beta 1 doesn't touch it.
template <class S, class C>
[[gnu::flatten]] void scale(i64 m, i64 n, double beta, C c) {
    if (beta == 1)
        return;
    for (i64 j = 0; j < n; ++j)
        if (beta == 0)
            for_vectors<S>(m,
                           [&](i64 i, int lanes) { c.template store<S>(i, j, S::all(0), lanes); });
        else
            for_vectors<S>(m, [&](i64 i, int lanes) {
                const auto old = c.template load<S>(i, j, lanes);
                c.template store<S>(i, j, S::mul(old, S::all(beta)), lanes);
            });
}

// What alpha multiplies: each t, whose products then enter y one by one, or their finished sum.
enum class Alpha { on_factors, on_sum };

// One pass over N columns of y, for K columns of a.
template <class S, int K, int N, Alpha Where = Alpha::on_factors, class A, class T, class Y>
[[gnu::flatten]] void update_pass(i64 m, A a, double alpha, T t, Y y) {
    using V = typename S::V;
    constexpr bool on_sum = Where == Alpha::on_sum;
    V factors[K][N];
#pragma GCC unroll 16
    for (int p = 0; p < K; ++p)
#pragma GCC unroll 8
        for (int j = 0; j < N; ++j) {
            const double factor = Scalar::load(t.at(p, j));
            factors[p][j] = S::all(on_sum ? factor : alpha * factor);
        }

    for_vectors<S>(m, [&](i64 i, int lanes) {
        V sums[N];
#pragma GCC unroll 8
        for (int j = 0; j < N; ++j)
            sums[j] = on_sum ? S::all(-0.0) : y.template load<S>(i, j, lanes);
#pragma GCC unroll 16
        for (int p = 0; p < K; ++p) {
            const V column = a.template load<S>(i, p, lanes);
#pragma GCC unroll 8
            for (int j = 0; j < N; ++j)
                sums[j] = madd<S, S::has_fma>(column, factors[p][j], sums[j]);
        }
#pragma GCC unroll 8
        for (int j = 0; j < N; ++j) {
            if constexpr (on_sum)
                sums[j] =
                    madd<S, S::has_fma>(sums[j], S::all(alpha), y.template load<S>(i, j, lanes));
            y.template store<S>(i, j, sums[j], lanes);
        }
    });
}

// The first row of a pass, with the second half of its K products summed apart.
template <int K, class A, class T>
[[gnu::always_inline]] inline void update_in_halves(A a, double alpha, T t, double* y) {
    double halves[2] = {Scalar::load(y), -0.0};
#pragma GCC unroll 16
    for (int p = 0; p < K; ++p)
        halves[p >= K / 2] += Scalar::load(a.at(0, p)) * (alpha * Scalar::load(t.at(p)));
    Scalar::store(y, halves[0] + halves[1]);
}

// y(i, j) += a(i, p) * (alpha * t(p, j)) for m rows i and N columns j, with p from 0 to k - 1 in
// this order; fused where `S` can. Each pass over y takes `Group` columns of a, the last ones
// powers of two.
//
// With `Peel`, a first row that lies before y's first 16-byte boundary sums each whole group in two
// halves.
template <class S, int Group, int N = 1, bool Peel = false, class A, class T, class Y>
[[gnu::flatten]] void update(i64 m, i64 k, A a, double alpha, T t, Y y) {
    static_assert(!Peel || (N == 1 && !S::has_fma));
    if (m < 1)
        return;
    cut<Group>(k, [&](i64 p, auto columns) {
        const int peeled = Peel && columns() == Group ? odd_start(y.data) : 0;
        if (peeled)
            update_in_halves<Group>(a.from(0, p), alpha, t.from(p), y.data);
        update_pass<S, columns(), N>(m - peeled, a.from(peeled, p), alpha, t.from(p),
                                     y.from(peeled));
    });
}

} // namespace
} // namespace vorn

#define VORN_SCALE_C(name, S)                                                                      \
    void name(const i64* m, const i64* n, const double* beta, double* c, const i64* ldc) {         \
        scale<S>(*m, *n, *beta, Dense{c, *ldc});                                                   \
    }
