#include "fixture.h"
#include "support/tile_sum.h"

#include <bit>
#include <cmath>
#include <cstring>
#include <numeric>

namespace vorn::test {
namespace {

using WidePacked = OnWideKernels;

TEST_P(WidePacked, CopiesLayStripsBackToBack) {
    struct Case {
        int path;
        bool of_a;
        std::vector<i64> strips;
    };
    const Case cases[] = {
        {7, true, {24, 24, 4, 1}}, {7, true, {16, 4, 2, 1}}, {7, true, {8}},
        {7, false, {8, 4, 2, 1}},  {6, true, {8, 4, 2, 1}},  {6, false, {16, 8, 2, 1}},
        {6, false, {28, 28, 4}},   {5, true, {12, 8, 2, 1}}, {5, true, {4}},
        {5, false, {4, 4, 2, 1}}};
    for (const auto& [path, of_a, strips] : cases)
        for (const bool along_depth : {false, true})
            for (const i64 depth : {0, 1, 3, 8, 21})
                for (const double scalar : {1.0, -1.0, 0.3}) {
                    if (path != kernels.path)
                        continue;
                    const i64 lines = std::accumulate(strips.begin(), strips.end(), i64(0));
                    Stored x(along_depth ? 'T' : 'N', lines, depth, {.gap = 2});
                    x.fill(random_reals);
                    std::vector<double> expected;
                    for (i64 first = 0; const i64 width : strips) {
                        for (i64 cell = 0; cell < depth * width; ++cell)
                            expected.push_back(scalar * x(first + cell % width, cell / width));
                        first += width;
                    }
                    PanelCopy* copy = of_a          ? along_depth ? kernels.copyat : kernels.copyan
                                      : along_depth ? kernels.copybn
                                                    : kernels.copybt;
                    const auto panel = pack(copy, x, depth, lines, scalar);
                    ASSERT_EQ(std::vector(panel.begin(), panel.end()), expected)
                        << lines << " lines of " << (of_a ? "A" : "B") << ", letter " << x.letter;
                }
}

TEST_P(WidePacked, CopiesUseArithmeticOnlyForOtherScalarsThanOneAndMinusOne) {
    constexpr std::uint64_t signalling = 0x7ff0000000000001, sign = 1ull << 63;
    for (PanelCopy* copy : {kernels.copyan, kernels.copyat, kernels.copybn, kernels.copybt}) {
        // The bits of a square with one value everywhere; 0xbad if they aren't the same everywhere.
        const auto packed = [&](std::uint64_t bits, double scalar) {
            Stored x('N', 31, 31);
            x.fill([&] { return std::bit_cast<double>(bits); });
            const auto panel = pack(copy, x, 31, 31, scalar);
            const bool alike = std::memcmp(&panel[0], &panel[1], panel.size_bytes() - 8) == 0;
            return alike ? std::bit_cast<std::uint64_t>(panel[0]) : 0xbad;
        };
        EXPECT_EQ(packed(signalling, 1), signalling);
        EXPECT_EQ(packed(signalling, -1), signalling | sign);
        EXPECT_EQ(packed(0, -1), sign);
        EXPECT_TRUE(std::isnan(std::bit_cast<double>(packed(0, NOT_A_NUMBER))));
    }
}

TEST_P(WidePacked, KernelsHaveTheBitsOfTheScalarLoopInEveryStripShape) {
    for (const auto& [b0, b1] : kernels.packed)
        for (const i64 m : {i64(0), i64(15), 3 * kernels.m_r - 1, kernels.m_r + 7})
            for (const i64 n : {i64(15), 2 * kernels.n_r - 1})
                for (const i64 k : {0, 1, 3, 4, 7, 8, 13, 150})
                    for (const bool add : {false, true}) {
                        const bool split = b0 == vorn_blas_avx2_dgemm_kernel_12x4_b0;
                        Stored a('N', m, k), b('N', k, n), c('N', m, n, {.gap = 1});
                        a.fill(random_reals), b.fill(random_reals);
                        if (add)
                            c.fill(random_reals);
                        Stored expected = c;
                        for (i64 j = 0; j < n; ++j)
                            for (i64 i = 0; i < m; ++i) {
                                const TileOrder order =
                                    split ? plain_order_of_path_5(strip_size(i, m, 12),
                                                                  strip_size(j, n, 4))
                                          : TileOrder{};
                                const double sum = tile_sum(a, i, b, j, order);
                                expected.set(i, j, add ? c(i, j) + sum : sum);
                            }
                        (add ? b1 : b0)(&m, &n, &k, nullptr,
                                        pack(kernels.copyan, a, k, m, 1).data(),
                                        pack(kernels.copybn, b, k, n, 1).data(), c.data(), c.ld);
                        ASSERT_TRUE(same_bits(c, expected)) << "k " << k << ", add " << add;
                    }
}

TEST_P(WidePacked, OnlyThePlainKernelsOfPath5SplitASum) {
    for (const auto& [b0, b1] : kernels.packed) {
        const TellingSum sum;
        b0(&sum.a.rows, &sum.b.cols, &sum.a.cols, nullptr, sum.a.data(), sum.b.data(), sum.c.data(),
           1);
        EXPECT_EQ(sum.c(0, 0), b0 == vorn_blas_avx2_dgemm_kernel_12x4_b0 ? 2 : 1);
    }
}

INSTANTIATE_TEST_SUITE_P(Path, WidePacked, testing::ValuesIn(WIDE_KERNELS), SetupName());

} // namespace
} // namespace vorn::test
