#include "fixture.h"

namespace vorn::test {
namespace {

class NarrowDriver : public testing::TestWithParam<Driver> {
protected:
    void SetUp() override { force(driver.setup); }

    testing::AssertionResult is_exact(const Case& product) const {
        return product.is_exact(product.result_of(driver.xdgemm));
    }

    const Driver& driver = GetParam();
};

// Letters, factors and gaps take turns, with periods that have no common divisor.
TEST_P(NarrowDriver, EqualsThePlainLoop) {
    const char* letters[] = {"NN", "nT", "tN", "TT", "Cc", "nO", "NN"};
    const std::pair<double, double> factors[] = {{1, 0},     {-2, 1}, {1, 2}, {0, 0},
                                                 {-2, -0.0}, {1, 1},  {0, 2}, {-2, 2},
                                                 {0, 1},     {-2, 0}, {1, 1}};
    i64 turn = 0;
    for (const i64 m : {1, 2, 3, 6, 9, 12, 13, 25, 71})
        for (const i64 n : {1, 2, 3, 6, 9, 12, 13, 25, 71})
            for (const i64 k : {0, 1, 2, 5, 9, 12, 64, 130, 257})
                for (int again = 0; again < 4; ++again, ++turn) {
                    const auto [alpha, beta] = factors[turn % std::size(factors)];
                    ASSERT_TRUE(is_exact({letters[turn % std::size(letters)],
                                          {m, n, k},
                                          alpha,
                                          beta,
                                          small_integers,
                                          {turn % 5}}));
                }
}

TEST_P(NarrowDriver, GoesPastEachBlockSize) {
    const auto [m, n, k] = driver.largest_blocks;
    for (const Shape shape : {Shape{m + 15, 23, 9}, {15, n + 7, 35}, {27, 23, 2 * k + 7}})
        for (const char* letters : {"NN", "TT"}) {
            const MemoryWatch watch;
            ASSERT_TRUE(is_exact({letters, shape, -2, 0}));
            EXPECT_EQ(watch.requests().size(), 1u);
            EXPECT_EQ(watch.outstanding(), 0);
        }
}

INSTANTIATE_TEST_SUITE_P(All, NarrowDriver, testing::ValuesIn(DRIVERS),
                         testing::PrintToStringParamName());

} // namespace
} // namespace vorn::test
