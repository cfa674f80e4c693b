#include "fixture.h"
#include "support/tile_sum.h"

#include <cmath>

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

// Alpha goes into A, and C takes the depth blocks one after another.
TEST_P(NarrowDriver, RoundsBlockAfterBlock) {
    const Case product("NT", {24, 8, 300}, 0.3, 0.7, random_reals);
    const bool fused_from_c = std::string(driver.name).ends_with("zen");
    Stored a = product.a, expected = product.c;
    for (i64 i = 0; i < a.rows; ++i) {
        for (i64 p = 0; p < a.cols; ++p)
            a.set(i, p, product.alpha * a(i, p));
        for (i64 j = 0; j < expected.cols; ++j) {
            double sum = product.beta * expected(i, j);
            for (i64 p = 0; p < a.cols; p += fused_from_c ? 1 : driver.block_of_300)
                sum = fused_from_c ? std::fma(a(i, p), product.b(p, j), sum)
                                   : sum + tile_sum(a, i, product.b, j, {.fused = false}, p,
                                                    std::min(driver.block_of_300, a.cols - p));
            expected.set(i, j, sum);
        }
    }
    EXPECT_TRUE(same_bits(product.result_of(driver.xdgemm), expected));
}

TEST_P(NarrowDriver, TakesTheSmallRoutineWithoutMemory) {
    for (const double beta : {0.0, 0.7}) {
        const Case product("TN", {25, 23, 140}, 0.3, beta, random_reals);
        Stored expected = product.c;
        narrow::Product scaled = product.onto(expected);
        driver.scale_c(&scaled.m, &scaled.n, &beta, scaled.c, &scaled.ldc);
        scaled.beta = 1;
        scaled.give_to(driver.small);

        const MemoryWatch watch(refuse_all());
        EXPECT_TRUE(same_bits(product.result_of(driver.xdgemm), expected));
        EXPECT_EQ(watch.refused(), 1);
    }
}

TEST_P(NarrowDriver, LeavesAnEmptyProductAlone) {
    for (const Shape shape : {Shape{0, 30, 30}, {30, 0, 30}, {-1, 1, 1}})
        narrow::Product{'N', 'N', shape.m, shape.n, shape.k, 1, nullptr, 1, nullptr, 1, 0}.give_to(
            driver.xdgemm);
}

// With beta 0 these shapes have kernels of their own on path 4, which read A and B.
TEST_P(NarrowDriver, ReadsNoOperandForAlphaZero) {
    for (const i64 size : {9, 12})
        EXPECT_TRUE(is_exact({"NN", {size, 5, size}, 0, 0}));
}

INSTANTIATE_TEST_SUITE_P(All, NarrowDriver, testing::ValuesIn(DRIVERS),
                         testing::PrintToStringParamName());

TEST(NarrowRoad, FollowsShapeAndFactors) {
    using enum narrow::Road;
    using narrow::PATH_2, narrow::PATH_3, narrow::PATH_4;
    const struct {
        const narrow::Path& path;
        const char* letters;
        Shape shape;
        double alpha, beta;
        narrow::Road road;
    } cases[] = {
        {PATH_4, "NN", {0, 9, 9}, 1, 0, none},        {PATH_4, "NN", {9, 9, 9}, 1, 1, direct},
        {PATH_4, "NN", {9, 9, 9}, 0, 1, tiny},        {PATH_4, "NN", {9, 9, 9}, 0, 0, scaling},
        {PATH_4, "NN", {12, 500, 12}, 1, 0, direct},  {PATH_4, "NN", {12, 500, 12}, 1, 1, blocked},
        {PATH_4, "NN", {70, 11, 128}, 1, 1, direct},  {PATH_4, "NN", {71, 11, 128}, 1, 1, blocked},
        {PATH_4, "NN", {70, 12, 128}, 1, 1, blocked}, {PATH_4, "NN", {70, 11, 129}, 1, 1, blocked},
        {PATH_4, "NN", {100, 3, 3}, 1, 1, direct},    {PATH_4, "NN", {100, 3, 4}, 1, 1, small},
        {PATH_4, "NN", {200, 2, 200}, 1, 1, small},   {PATH_4, "NN", {7, 200, 200}, 1, 1, small},
        {PATH_4, "nT", {30, 30, 5}, 1, 1, direct},    {PATH_4, "Tn", {30, 30, 5}, 1, 1, blocked},
        {PATH_4, "cC", {40, 40, 6}, 1, 1, direct},    {PATH_4, "NN", {40, 41, 6}, 1, 1, blocked},
        {PATH_4, "NN", {40, 40, 7}, 1, 1, blocked},   {PATH_3, "NN", {10, 10, 10}, 1, 1, tiny},
        {PATH_3, "NN", {10, 10, 10}, 1, 2, blocked},  {PATH_3, "NN", {10, 10, 0}, 1, 1, small},
        {PATH_3, "NN", {2, 8, 11}, 1, 1, blocked},    {PATH_3, "NN", {50, 7, 50}, 1, 1, small},
        {PATH_2, "NN", {11, 4, 4}, 1, 1, blocked},    {PATH_2, "NN", {3, 50, 50}, 1, 1, small},
        {PATH_2, "NN", {50, 50, 3}, 1, 1, small},     {PATH_2, "NN", {50, 50, 50}, 0, 1, scaling}};
    for (const auto& [path, letters, shape, alpha, beta, road] : cases)
        EXPECT_EQ(road_of(path, {.transa = letters[0],
                                 .transb = letters[1],
                                 .m = shape.m,
                                 .n = shape.n,
                                 .k = shape.k,
                                 .alpha = alpha,
                                 .beta = beta}),
                  road)
            << letters << ' ' << shape << ", alpha " << alpha << ", beta " << beta;
}

} // namespace
} // namespace vorn::test
