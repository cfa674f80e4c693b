// Kernels for three shapes that are too thin for a tile. Each rounds its sums in an order of its
// own. With BetaZero, neither beta nor C is read.
#pragma once

#include "kernels/dgemm/wide/routines.h"
#include "kernels/dots.h"
#include "kernels/update.h"

namespace vorn {
namespace {

using Source = Dense<const double>;

// Rows x Cols elements of A' * B, for 2 or 3 columns. The first two columns sum four vectors of
// products before these join the chains; the third feeds its chains directly.
template <class S, bool BetaZero, int Rows, int Cols>
void tn_dot_block(i64 k, double alpha, Source a, Source b, const double* beta, Dense<double> c) {
    constexpr Order direct{
        .chains = 8, .turn = 32, .fused = true, .join = {4, 1, 2}, .tail = Tail::wrap};
    constexpr Order grouped{direct.chains, direct.turn, true, {4, 1, 2}, direct.tail, true};
    Chains<S, grouped, 2> first_two[Rows];
    Chains<S, direct, 1> third[Rows];
    const auto for_chains = [&](auto visit) __attribute__((always_inline)) {
#pragma GCC unroll 4
        for (int i = 0; i < Rows; ++i) {
            visit(first_two[i], Products{a.from(0, i), b}, c.from(i, 0), 2);
            if constexpr (Cols == 3)
                visit(third[i], Products{a.from(0, i), b.from(0, 2)}, c.from(i, 2), 1);
        }
    };

    for_chains([](auto& chains, auto, auto, int cols) __attribute__((always_inline)) {
        for (int j = 0; j < cols; ++j)
            chains.start(j, 0.0);
    });
    i64 p = 0;
    for (; p + direct.turn <= k; p += direct.turn)
        for_chains([p](auto& chains, auto terms, auto, int)
                       __attribute__((always_inline)) { chains.add_turn(terms, p); });
    for_chains([&](auto& chains, auto terms, auto row, int cols) __attribute__((always_inline)) {
        chains.add_rest(terms, p, int(k - p));
        chains.join();
        const auto sums = chains.sums();
        for (int j = 0; j < cols; ++j) {
            const double old = BetaZero ? 0.0 : *beta * Scalar::load(row.at(0, j));
            Scalar::store(row.at(0, j), Scalar::fma(sums[j], alpha, old));
        }
    });
}

template <class S, bool BetaZero>
void tn_dot(i64 m, int cols, i64 k, double alpha, Source a, Source b, const double* beta,
            Dense<double> c) {
    cut<4>(m, [&](i64 i, auto rows) {
        const auto block =
            cols == 3 ? tn_dot_block<S, BetaZero, rows(), 3> : tn_dot_block<S, BetaZero, rows(), 2>;
        block(k, alpha, a.from(0, i), b, beta, c.from(i));
    });
}

// Groups of three columns, behind as many of two as make that come out even.
inline void tn_dot_groups(TnDotKernel* kernel, const i64* m, i64 n, const i64* k,
                          const double* alpha, const double* a, const i64* lda, const double* b,
                          const i64* ldb, const double* beta, double* c, const i64* ldc) {
    std::int32_t cols = 0;
    for (i64 j = 0; j + 2 <= n; j += cols) {
        cols = (n - j) % 3 == 0 ? 3 : 2;
        kernel(m, &cols, k, alpha, a, lda, b + j * *ldb, ldb, beta, c + j * *ldc, ldc);
    }
}

// C as the first pass over it sees it.
template <bool BetaZero>
struct TimesBeta : Dense<double> {
    double beta;

    TimesBeta from(i64 i) const { return {Dense::from(i), beta}; }
    template <class S>
    [[gnu::always_inline]] typename S::V load(i64 i, i64 j, int lanes) const {
        return BetaZero ? S::all(0.0) : S::mul(S::all(beta), Dense::load<S>(i, j, lanes));
    }
};

// Two columns of A * B. Each element is one fused chain from beta * C, with alpha in B.
template <class S, bool BetaZero>
void nn_n2(i64 m, i64 k, double alpha, Source a, Source b, const double* beta, Dense<double> c) {
    const i64 first = k >= 4 ? 4 : k >= 2 ? 2 : k;
    update<S, 4, 2>(m, first, a, alpha, b, TimesBeta<BetaZero>{c, BetaZero ? 0 : *beta});
    update<S, 4, 2>(m, k - first, a.from(0, first), alpha, b.from(first), c);
}

// An A of 6 x 6, which stays in registers. The columns behind the last whole group of four are
// summed in another order.
template <class S, bool BetaZero>
void nn_m6k6(i64 n, double alpha, Source a, Source b, const double* beta, Dense<double> c) {
    static_assert(S::W == 4);
    using V = typename S::V;
    constexpr int lanes[2] = {4, 2};
    V columns[2][6];
#pragma GCC unroll 12
    for (int i = 0; i < 12; ++i)
        columns[i % 2][i / 2] = a.load<S>(i % 2 * 4, i / 2, lanes[i % 2]);

    for (i64 j = 0; j < n; ++j)
#pragma GCC unroll 2
        for (int half = 0; half < 2; ++half) {
            const auto factor = [&](int p) { return S::all(Scalar::load(b.at(p, j))); };
            const auto term = [&](int p) { return S::mul(factor(p), columns[half][p]); };
            const auto plus = [&](int p, V sum) {
                return S::fma(factor(p), columns[half][p], sum);
            };
            const V odd = plus(3, term(5));
            const V sum = j < n / 4 * 4 ? S::add(plus(0, plus(2, term(4))), plus(1, odd))
                                        : S::add(S::add(plus(1, term(4)), odd), plus(0, term(2)));
            V result = S::mul(sum, S::all(alpha));
            if constexpr (!BetaZero)
                result = S::fma(sum, S::all(alpha),
                                S::mul(S::all(*beta), c.load<S>(half * 4, j, lanes[half])));
            c.store<S>(half * 4, j, result, lanes[half]);
        }
}

} // namespace
} // namespace vorn

#define VORN_TN_DOT_KERNEL(name, S, beta_zero)                                                     \
    void name(const i64* m, const std::int32_t* cols, const i64* k, const double* alpha,           \
              const double* a, const i64* lda, const double* b, const i64* ldb,                    \
              const double* beta, double* c, const i64* ldc) {                                     \
        tn_dot<S, beta_zero>(*m, *cols, *k, *alpha, {a, *lda}, {b, *ldb}, beta, {c, *ldc});        \
    }

#define VORN_TN_DOT(name, b0, bx)                                                                  \
    void name(const i64* m, const i64* n, const i64* k, const double* alpha, const double* a,      \
              const i64* lda, const double* b, const i64* ldb, const double* beta, double* c,      \
              const i64* ldc) {                                                                    \
        tn_dot_groups(*beta == 0 ? b0 : bx, m, *n, k, alpha, a, lda, b, ldb, beta, c, ldc);        \
    }

#define VORN_NN_N2_KERNEL(name, S, beta_zero)                                                      \
    void name(const i64* m, const i64* k, const double* alpha, const double* a, const i64* lda,    \
              const double* b, const i64* ldb, const double* beta, double* c, const i64* ldc) {    \
        nn_n2<S, beta_zero>(*m, *k, *alpha, {a, *lda}, {b, *ldb}, beta, {c, *ldc});                \
    }

#define VORN_NN_N2(name, b0, bx)                                                                   \
    void name(const i64* m, const i64*, const i64* k, const double* alpha, const double* a,        \
              const i64* lda, const double* b, const i64* ldb, const double* beta, double* c,      \
              const i64* ldc) {                                                                    \
        (*beta == 0 ? b0 : bx)(m, k, alpha, a, lda, b, ldb, beta, c, ldc);                         \
    }

#define VORN_NN_M6K6_KERNEL(name, S, beta_zero)                                                    \
    void name(const char*, const char*, const i64*, const i64* n, const i64*, const double* alpha, \
              const double* a, const i64* lda, const double* b, const i64* ldb,                    \
              const double* beta, double* c, const i64* ldc) {                                     \
        nn_m6k6<S, beta_zero>(*n, *alpha, {a, *lda}, {b, *ldb}, beta, {c, *ldc});                  \
    }
