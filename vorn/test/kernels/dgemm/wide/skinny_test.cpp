#include "fixture.h"

#include <cmath>

namespace vorn::test {
namespace {

using std::fma;

// Random operands; with beta 0, C is NaN.
struct Product {
    Stored a, b, c;
    const double alpha = random_reals(), beta;

    Product(char transa, i64 m, i64 n, i64 k, double beta)
        : a(transa, m, k, {.gap = 1}), b('N', k, n, {.gap = 2}), c('N', m, n, {.gap = 3}),
          beta(beta) {
        a.fill(random_reals), b.fill(random_reals);
        if (beta != 0)
            c.fill(random_reals);
    }

    double beta_c(i64 i, i64 j) const { return beta == 0 ? 0 : beta * c(i, j); }

    Stored expect(const std::function<double(i64 i, i64 j)>& element) const {
        Stored expected = c;
        for (i64 j = 0; j < c.cols; ++j)
            for (i64 i = 0; i < c.rows; ++i)
                expected.set(i, j, element(i, j));
        return expected;
    }

    const Stored& run(SkinnyProduct* routine) const {
        routine(&c.rows, &c.cols, &a.cols, &alpha, a.data(), &a.ld, b.data(), &b.ld, &beta,
                c.data(), &c.ld);
        return c;
    }
};

using WideSkinny = OnWideKernels;

double dot_in_eight_lanes(const Product& x, i64 i, i64 j, bool in_groups) {
    double l[8] = {};
    i64 p = 0;
    for (; in_groups && p + 32 <= x.a.cols; p += 32)
        for (i64 lane = 0; lane < 8; ++lane) {
            double group = x.a(i, p + 24 + lane) * x.b(p + 24 + lane, j);
            for (const i64 chunk : {16, 8, 0})
                group = fma(x.a(i, p + chunk + lane), x.b(p + chunk + lane, j), group);
            l[lane] += group;
        }
    for (; p < x.a.cols; ++p)
        l[p % 8] = fma(x.a(i, p), x.b(p, j), l[p % 8]);
    return ((l[0] + l[4]) + (l[1] + l[5])) + ((l[2] + l[6]) + (l[3] + l[7]));
}

TEST_P(WideSkinny, DotProductsKeepTheirOrder) {
    // Each column's place in its group.
    for (const std::string_view places : {"01", "012", "0101", "01012", "012012", "0101012"})
        for (const i64 k : {5, 61, 64})
            for (const double beta : {-0.0, 0.7}) {
                const Product x('T', 7, std::ssize(places), k, beta);
                const Stored expected = x.expect([&](i64 i, i64 j) {
                    return fma(dot_in_eight_lanes(x, i, j, places[j] != '2'), x.alpha,
                               x.beta_c(i, j));
                });
                EXPECT_TRUE(same_bits(x.run(kernels.tn_dot), expected)) << k << ", beta " << beta;
            }
}

TEST_P(WideSkinny, TwoColumnsAreOneChainFromC) {
    for (const i64 k : {1, 3, 7, 9})
        for (const double beta : {-0.0, 0.7}) {
            const Product x('N', 63, 2, k, beta);
            const Stored expected = x.expect([&](i64 i, i64 j) {
                double sum = x.beta_c(i, j);
                for (i64 p = 0; p < k; ++p)
                    sum = fma(x.alpha * x.b(p, j), x.a(i, p), sum);
                return sum;
            });
            EXPECT_TRUE(same_bits(x.run(kernels.nn_n2), expected)) << k << ", beta " << beta;
        }
}

INSTANTIATE_TEST_SUITE_P(Path, WideSkinny, testing::ValuesIn(WIDE_KERNELS, WIDE_KERNELS + 2),
                         SetupName());

using WideSixBySix = OnWideKernels;

TEST_P(WideSixBySix, SumsItsLastColumnsInAnotherOrder) {
    for (const double beta : {0.0, 0.7}) {
        const Product x('N', 6, 7, 6, beta);
        const Stored expected = x.expect([&](i64 i, i64 j) {
            const auto t = [&](i64 p) { return x.a(i, p) * x.b(p, j); };
            const auto f = [&](i64 p, double sum) { return fma(x.a(i, p), x.b(p, j), sum); };
            const double sum = j < 4 ? f(0, f(2, t(4))) + f(1, f(3, t(5)))
                                     : (f(1, t(4)) + f(3, t(5))) + f(0, t(2));
            return beta == 0 ? x.alpha * sum : fma(sum, x.alpha, x.beta_c(i, j));
        });
        (beta == 0 ? vorn_blas_avx2_dgemm_nn_m6k6_b0 : vorn_blas_avx2_dgemm_nn_m6k6_bx)(
            nullptr, nullptr, nullptr, &x.c.cols, nullptr, &x.alpha, x.a.data(), &x.a.ld,
            x.b.data(), &x.b.ld, &beta, x.c.data(), &x.c.ld);
        EXPECT_TRUE(same_bits(x.c, expected)) << beta;
    }
}

INSTANTIATE_TEST_SUITE_P(Path, WideSixBySix, testing::Values(WIDE_KERNELS[2]), SetupName());

} // namespace
} // namespace vorn::test
