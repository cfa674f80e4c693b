// The whole product without a copy or a buffer, for small shapes and for want of memory. Two
// columns of C at a time share their loads of A.
#pragma once

#include "kernels/dots.h"
#include "kernels/update.h"

namespace vorn {
namespace {

// Two vectors of partial sums for each element.
template <class S>
constexpr Order small_order{.chains = 2 * S::W,
                            .turn = 4 * S::W,
                            .fused = true,
                            .join = {S::W, S::W / 2, S::W / 4, S::W / 8},
                            .tail = Tail::wrap};

// The N elements of C that lie `distance` apart, from one line of `x` and N lines of `y`.
template <class S, int N>
void small_dots(i64 k, double alpha, auto x, auto y, double beta, double* c, i64 distance) {
    const auto sums = dots<S, small_order<S>, N>(k, 0, 0.0, Products{x, y});
#pragma GCC unroll 4
    for (int j = 0; j < N; ++j, c += distance) {
        const double product = alpha * sums[j];
        Scalar::store(c, beta == 0 ? product : Scalar::fma(beta, Scalar::load(c), product));
    }
}

// For a transposed A, whose rows are the lines of `a`.
template <class S>
void small_by_dots(i64 m, i64 n, i64 k, double alpha, Dense<const double> a, auto b, double beta,
                   Dense<double> c) {
    i64 j = 0;
    for (; j + 2 <= n; j += 2)
        for (i64 i = 0; i < m; ++i)
            small_dots<S, 2>(k, alpha, a.from(0, i), b.from(0, j), beta, c.at(i, j), c.distance);
    if (j == n)
        return;
    i64 i = 0;
    for (; i + 4 <= m; i += 4)
        small_dots<S, 4>(k, alpha, b.from(0, j), a.from(0, i), beta, c.at(i, j), 1);
    for (; i < m; ++i)
        small_dots<S, 1>(k, alpha, b.from(0, j), a.from(0, i), beta, c.at(i, j), 1);
}

template <class S>
void small_product(char transa, char transb, i64 m, i64 n, i64 k, double alpha,
                   Dense<const double> a, Dense<const double> b, double beta, Dense<double> c) {
    if (m < 1 || n < 1)
        return;
    const auto op_b = columns_of(transb, b.data, b.distance);
    if (k < 1)
        scale<S>(m, n, beta, c);
    else if (is_letter(transa, 'N'))
        cut<2>(n, [&](i64 j, auto cols) {
            scale<S>(m, cols(), beta, c.from(0, j));
            update<S, 8, cols()>(m, k, a, alpha, op_b.from(0, j), c.from(0, j));
        });
    else if (is_letter(transb, 'N'))
        small_by_dots<S>(m, n, k, alpha, a, b, beta, c);
    else
        small_by_dots<S>(m, n, k, alpha, a, op_b, beta, c);
}

} // namespace
} // namespace vorn

#define VORN_WIDE_SMALL(name, S)                                                                   \
    void name(const char* transa, const char* transb, const i64* m, const i64* n, const i64* k,    \
              const double* alpha, const double* a, const i64* lda, const double* b,               \
              const i64* ldb, const double* beta, double* c, const i64* ldc) {                     \
        small_product<S>(*transa, *transb, *m, *n, *k, *alpha, {a, *lda}, {b, *ldb}, *beta,        \
                         {c, *ldc});                                                               \
    }
