#include "fixture.h"

namespace vorn::test {
namespace {

using WideSmall = OnWideKernels;

TEST_P(WideSmall, IsExactForAllLetters) {
    for (const char* letters : {"nN", "Nt", "CN", "xT"})
        for (const i64 m : {1, 7, 17})
            for (const i64 n : {1, 2, 5})
                for (const i64 k : {0, 1, 6, 15, 77})
                    for (const double beta : {0.0, 1.0, 0.5}) {
                        const double alpha = -2;
                        Stored a(letters[0], m, k, {.gap = 1}), b(letters[1], k, n, {.gap = 2}),
                            c('N', m, n, {.gap = 3});
                        a.fill(small_integers), b.fill(small_integers);
                        if (beta != 0)
                            c.fill(small_integers);
                        Stored expected = c;
                        plain_product(alpha, a, b, beta, expected);
                        kernels.small(&a.letter, &b.letter, &m, &n, &k, &alpha, a.data(), &a.ld,
                                      b.data(), &b.ld, &beta, c.data(), &c.ld);
                        ASSERT_TRUE(equal(c, expected))
                            << letters << ", k " << k << ", beta " << beta;
                    }
}

TEST_P(WideSmall, ScalingByZeroOfEitherSignClearsC) {
    for (const double beta : {-0.0, 0.3, NOT_A_NUMBER}) {
        Stored c('N', 21, 5, {.gap = 1});
        c.fill(random_reals).set(20, 4, NOT_A_NUMBER);
        Stored expected = c;
        for (i64 j = 0; j < c.cols; ++j)
            for (i64 i = 0; i < c.rows; ++i)
                expected.set(i, j, beta == 0 ? 0 : beta * c(i, j));
        kernels.scale_c(&c.rows, &c.cols, &beta, c.data(), &c.ld);
        EXPECT_TRUE(same_bits(c, expected)) << beta;
    }
}

INSTANTIATE_TEST_SUITE_P(Path, WideSmall, testing::ValuesIn(WIDE_KERNELS), SetupName());

} // namespace
} // namespace vorn::test
