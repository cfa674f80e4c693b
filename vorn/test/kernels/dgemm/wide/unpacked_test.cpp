#include "fixture.h"
#include "support/tile_sum.h"

#include <cmath>

namespace vorn::test {
namespace {

using WideUnpacked = OnWideKernels;

// On path 5 the order depends on the tile into which element (i, j) falls.
TileOrder order_at(int path, i64 i, i64 m, i64 j, i64 n) {
    const i64 rows = std::min<i64>(8, m - i / 8 * 8), cols = std::min<i64>(6, n - j / 6 * 6);
    return path == 5 && (rows <= 4 || cols <= 3) ? TileOrder{2, 2, cols > 2} : TileOrder{};
}

// `group` is 0 for b0, 1 for b1 and 2 for bx.
testing::AssertionResult has_the_bits(int path, UnpackedKernel* kernel, int group, Stored a,
                                      Stored b) {
    const i64 m = a.rows, n = b.cols;
    Stored c('N', m, n, {.gap = 1});
    a.fill(random_reals), b.fill(random_reals);
    if (group > 0)
        c.fill(random_reals);
    const double alpha = random_reals(), beta = group == 2 ? random_reals() : NOT_A_NUMBER;

    Stored expected = c;
    for (i64 j = 0; j < n; ++j)
        for (i64 i = 0; i < m; ++i) {
            const TileOrder order = order_at(path, i, m, j, n);
            const double t = alpha * tile_sum(a, i, b, j, order), old = c(i, j);
            const double any = order.fused ? std::fma(beta, old, t) : t + beta * old;
            expected.set(i, j, group == 0 ? t : group == 1 ? old + t : any);
        }
    kernel(m, n, a.cols, &alpha, a.data(), a.ld, b.data(), b.ld, &beta, c.data(), c.ld);
    return same_bits(c, expected) << ", k " << a.cols << ", group " << group << ", letters "
                                  << a.letter << b.letter;
}

struct Letters {
    int index;
    char a, b;
};
constexpr Letters LETTERS[] = {{0, 'N', 'N'},  {1, 'N', 'T'},  {3, 'N', 'C'},
                               {4, 'T', 'N'},  {5, 'T', 'T'},  {7, 'T', 'C'},
                               {12, 'C', 'N'}, {13, 'C', 'T'}, {15, 'C', 'C'}};

TEST_P(WideUnpacked, EverySlotHasTheBitsOfTheScalarLoopInEveryTile) {
    EXPECT_EQ(std::ranges::count(kernels.unpacked, nullptr), 21);
    const auto heights = kernels.path == 5 ? std::vector<i64>{1, 3, 4, 5, 7, 8, 18}
                                           : std::vector<i64>{1, 8, 15, 16, 17, 24, 31};
    for (int group = 0; group < 3; ++group)
        for (const auto& [index, transa, transb] : LETTERS)
            for (const i64 m : heights)
                for (i64 n = 1; n <= 9; ++n)
                    for (const i64 k : {1, 2, 3, 7, 8, 9, 73, 400})
                        ASSERT_TRUE(has_the_bits(kernels.path, kernels.unpacked[16 * group + index],
                                                 group, {transa, m, k, {.gap = 1}},
                                                 {transb, k, n, {.gap = 2}}));
}

TEST_P(WideUnpacked, ACopyOfAMisalignedAChangesNoBit) {
    const i64 most_without_copy = kernels.path == 5 ? 18 : 24;
    for (int group = 0; group < 3; ++group)
        for (const auto& [index, transa, transb] : std::span(LETTERS, 2))
            for (const std::size_t offset : {0, 8, 4})
                for (const i64 n : {most_without_copy, most_without_copy + 1})
                    for (const i64 m : {3, 16, 37, 47})
                        for (const i64 k : {9, 400})
                            ASSERT_TRUE(has_the_bits(
                                kernels.path, kernels.unpacked[16 * group + index], group,
                                {transa, m, k, {round_up(m, 8) - m, {64, offset}}}, {transb, k, n}))
                                << "offset " << offset;
}

TEST_P(WideUnpacked, OnlyPath5SplitsASum) {
    const TellingSum sum;
    const double one = 1;
    kernels.unpacked[0](1, 1, 4, &one, sum.a.data(), 1, sum.b.data(), 4, &one, sum.c.data(), 1);
    EXPECT_EQ(sum.c(0, 0), kernels.path == 5 ? 2 : 1);
}

INSTANTIATE_TEST_SUITE_P(Path, WideUnpacked, testing::ValuesIn(WIDE_KERNELS), SetupName());

} // namespace
} // namespace vorn::test
