#include "level3/dgemv.h"
#include "support/process.h"
#include "support/routine.h"
#include "support/sums.h"
#include "support/vectors.h"

#include <cmath>

namespace vorn::test {
namespace {

// Rows `first` to `end` of column j, as a transposed product takes them into y.
struct Column {
    const GemvOperands& g;
    i64 j, first, end;
    double alpha, y;

    i64 size() const { return end - first; }
    double a(i64 i) const { return g.a(j, first + i); }
    double x(i64 i) const { return g.x[first + i]; }
    double add(i64 i, double sum) const { return std::fma(a(i), x(i), sum); }
    int phase_of(i64 i) const { return phase(g.a.data() + j * g.a.ld + first + i); }
    bool in_group_of(i64 columns) const { return j < g.n / columns * columns; }

    Terms terms() const {
        Terms terms;
        for (i64 i = 0; i < size(); ++i)
            terms.push_back(a(i) * x(i));
        return terms;
    }

    // Whole steps of two vectors, whose products are joined first. Gives the rows that it took.
    i64 add_double_steps(double* lanes, int count) const {
        const i64 whole = size() / (2 * count) * (2 * count);
        for (i64 i = 0; i < whole; i += 2 * count)
            for (int l = 0; l < count; ++l)
                lanes[l] += add(i + l, a(i + count + l) * x(i + count + l));
        return whole;
    }
};

double on_path_7(const Column& c) {
    double l[16] = {};
    i64 i = 0;
    if (c.in_group_of(4))
        i = c.add_double_steps(l, 8);
    for (; i < c.size() / 16 * 16; ++i)
        l[i % 16] = c.add(i, l[i % 16]);
    for (const int piece : {8, 4, 2, 1})
        for (int lane = 0; lane < (c.size() & piece); ++lane)
            l[lane] = c.add(i++, l[lane]);
    const auto h = [&](int k) { return (l[k + 8] + l[k]) + (l[k + 12] + l[k + 4]); };
    return std::fma((h(0) + h(1)) + (h(2) + h(3)), c.alpha, c.y);
}

double on_path_6(const Column& c) {
    double l[8] = {};
    for (i64 i = c.add_double_steps(l, 8); i < c.size(); ++i)
        l[i % 8] = c.add(i, l[i % 8]);
    if (c.in_group_of(8))
        return std::fma(c.alpha, (l[0] + l[1]) + (l[2] + l[3]),
                        std::fma(c.alpha, (l[4] + l[5]) + (l[6] + l[7]), c.y));
    const auto h = [&](int k) { return l[k] + l[k + 4]; };
    return std::fma((h(1) + h(2)) + (h(0) + h(3)), c.alpha, c.y);
}

double on_path_5(const Column& c) {
    double l[4] = {};
    for (i64 i = c.add_double_steps(l, 4); i < c.size(); ++i) {
        const bool fused = c.in_group_of(4) || i >= c.size() / 4 * 4;
        l[i % 4] = fused ? c.add(i, l[i % 4]) : l[i % 4] + c.a(i) * c.x(i);
    }
    return std::fma((l[0] + l[1]) + (l[2] + l[3]), c.alpha, c.y);
}

double on_path_5_without_buffer(const Column& c) {
    double s[8] = {};
    const i64 whole = c.size() / 8 * 8;
    for (i64 i = 0; i < whole; ++i)
        s[i % 8] = c.add(i, s[i % 8]);
    const Terms terms = c.terms();
    const double joined = ((s[0] + s[2]) + (s[4] + s[6])) + ((s[1] + s[3]) + (s[5] + s[7]));
    return std::fma(in_sequence({terms.begin() + whole, terms.end()}, joined), c.alpha, c.y);
}

template <bool Peels>
double in_two_lanes(const Column& c) {
    const int lead = Peels && c.phase_of(0);
    double l[2] = {};
    for (i64 i = 0; i < c.size(); ++i)
        l[i < lead ? 0 : (i - lead) % 2] += c.a(i) * c.x(i);
    return c.y + (c.alpha * l[0] + c.alpha * l[1]);
}

template <bool Peels>
double on_generic_path(const Column& c) {
    const int lead = 1 + (Peels && c.phase_of(1));
    const bool paired = c.g.x.inc == 1 && c.g.y.inc == 1 && c.in_group_of(2);
    const double sum = c.in_group_of(4) ? in_two_chains(c.terms(), lead)
                       : !paired        ? in_eight_chains(c.terms(), lead)
                       : c.j % 2 == 0   ? in_two_pairs(c.terms(), lead)
                                        : in_two_chains(c.terms(), lead, 0, 8);
    return sum * c.alpha + c.y;
}

constexpr i64 ALL = 1 << 20;

// The old y of a transposed product, beta 1, with blocks of so many rows added.
Spread summed(const GemvOperands& g, double alpha, double (*column)(const Column&),
              i64 rows = ALL) {
    Spread y = g.y;
    for (i64 j = 0; j < g.n; ++j)
        for (i64 first = 0; first < g.m; first += rows)
            y.set(j, column({g, j, first, std::min(first + rows, g.m), alpha, y[j]}));
    return y;
}

struct Kernel : Routine<vorn_dgemv_kernel_type> {
    double (*column)(const Column&);
    i64 rows_with_incx, rows_with_incy; // of a block, where that increment isn't 1
    bool fused = false;
};

const Kernel KERNELS[] = {
    {{"avx512", vorn_blas_avx512_dgemv_kernel, setup::HAS_AVX512}, on_path_7, 1000, ALL, true},
    {{"avx512_zep", vorn_blas_avx512_zep_dgemv_kernel, setup::HAS_AVX512F},
     on_path_6,
     1000,
     1000,
     true},
    {{"avx2", vorn_blas_avx2_dgemv_kernel, setup::HAS_AVX2}, on_path_5, 512, ALL, true},
    {{"avx", vorn_blas_avx_dgemv_kernel, feature::AVX}, in_two_lanes<false>, 1000, 1000},
    {{"avx_repro", vorn_blas_avx_dgemv_kernel_repro, feature::AVX},
     in_two_lanes<false>,
     1000,
     1000},
    {{"sse42", vorn_blas_sse42_dgemv_kernel, feature::SSE4_2}, in_two_lanes<false>, 1000, 1000},
    {{"ssse3", vorn_blas_ssse3_dgemv_kernel, feature::SSSE3}, in_two_lanes<true>, 1000, 1000},
    {{"generic", vorn_blas_generic_dgemv_kernel}, on_generic_path<true>, ALL, ALL},
    {{"repro", vorn_blas_repro_dgemv_kernel}, on_generic_path<false>, ALL, ALL}};

// check(operands) for every class of rows and columns, also past the blocks, with odd and even lda.
template <class Check>
void for_shapes(char trans, double (*values)(), Check check) {
    std::size_t turn = 0;
    for (const auto& [incx, incy] : {std::pair{1, 1}, {2, 1}, {1, -3}, {-3, 2}})
        for (const i64 m : {1, 2, 3, 9, 10, 12, 16, 31, 71, 1029})
            for (const i64 n : {1, 2, 3, 6, 9, 15, 135})
                for (const i64 gap : {0, 1}) {
                    const Placement a{16, ++turn / 3 % 2 * 8};
                    GemvOperands g(trans, m, n, {incx, incy, gap, a, {}, {16, 0}}, values);
                    ASSERT_TRUE(check(g)) << trans << ", " << m << " x " << n << ", increments "
                                          << incx << ", " << incy;
                }
}

using Dgemv = OnRoutine<Kernel>;

TEST_P(Dgemv, IsExactOnIntegers) {
    int turn = 0;
    for (const char trans : {'n', 'C'})
        for_shapes(trans, small_integers, [&](GemvOperands& g) {
            const double alpha = std::array{0, 1, -2}[++turn % 3];
            const double beta = std::array{0.0, -0.0, 1.0, 2.0, -1.0}[turn % 5];
            const auto nan = [] { return NOT_A_NUMBER; };
            if (alpha == 0)
                g.a.fill(nan);
            if (beta == 0)
                g.y.cells.fill(nan);
            const Spread expected = g.plain(alpha, beta);
            g.run(routine.call, alpha, beta, 1);
            return equal(g.y.cells, expected.cells);
        });
}

TEST_P(Dgemv, LeavesYAloneForAnEmptyMatrix) {
    GemvOperands g('N', 5, 0, {}, random_reals);
    const Spread before = g.y;
    g.run(routine.call, 1, 0, 1);
    EXPECT_TRUE(same_bits(g.y.cells, before.cells));
}

TEST_P(Dgemv, AddsColumnAfterColumn) {
    for_shapes('N', random_reals, [&](GemvOperands& g) {
        const Spread expected = g.plain(0.7, 0.3, routine.fused);
        g.run(routine.call, 0.7, 0.3, 1);
        return same_bits(g.y.cells, expected.cells);
    });
}

TEST_P(Dgemv, SumsEachDotProductInItsOrder) {
    for_shapes('T', random_reals, [&](GemvOperands& g) {
        const i64 rows = g.x.inc != 1   ? routine.rows_with_incx
                         : g.y.inc != 1 ? routine.rows_with_incy
                                        : ALL;
        const Spread expected = summed(g, 0.7, routine.column, rows);
        g.run(routine.call, 0.7, 1, 1);
        return same_bits(g.y.cells, expected.cells);
    });
}

INSTANTIATE_TEST_SUITE_P(All, Dgemv, testing::ValuesIn(KERNELS), testing::PrintToStringParamName());

// A 1 that is added to 2^53 alone is lost.
TEST(DgemvOrders, ShowInTheOnesThatSurviveALargeProduct) {
    VORN_FORCE(setup::AVX512);
    for (const auto& [kernel, ones] :
         {std::pair{&vorn_blas_avx512_dgemv_kernel, 26}, {vorn_blas_avx2_dgemv_kernel, 28}}) {
        GemvOperands g('T', 31, 4, {}, [] { return 1.0; });
        g.x.set(0, 0x1p53);
        g.run(kernel, 1, 0, 1);
        EXPECT_EQ(g.y[3] - 0x1p53, ones);
    }
}

TEST(DgemvOrders, OnlyTheGenericKernelSumsAnUnalignedFirstRowInHalves) {
    for (const auto& [kernel, ones] :
         {std::pair{&vorn_blas_generic_dgemv_kernel, 4}, {vorn_blas_repro_dgemv_kernel, 0}}) {
        GemvOperands g('N', 3, 15, {.y = {16, 8}}, [] { return 1.0; });
        g.y.cells.fill([] { return 0x1p53; });
        g.run(kernel, 1, 1, 1);
        EXPECT_EQ(g.y[0] - 0x1p53, ones);
        EXPECT_EQ(g.y[1] - 0x1p53, 0);
    }
}

TEST(DgemvOrders, AGenericSumBeginsWithItsFirstProduct) {
    GemvOperands g('T', 2, 4, {}, [] { return -0.0; });
    g.x.cells.fill([] { return 1; });
    g.run(vorn_blas_repro_dgemv_kernel, 1, 1, 1);
    EXPECT_TRUE(std::signbit(g.y[0]));
}

TEST(DgemvFallbacks, Path5DoesWithoutItsBuffer) {
    VORN_FORCE(setup::AVX2);
    const MemoryWatch watch(refuse_nth(1));
    GemvOperands transposed('T', 531, 5, {-2, 3}, random_reals);
    const Spread sums = summed(transposed, 0.7, on_path_5_without_buffer);
    transposed.run(vorn_blas_avx2_dgemv_kernel, 0.7, 1, 1);
    EXPECT_TRUE(same_bits(transposed.y.cells, sums.cells));

    transposed.run(vorn_blas_avx2_dgemv_kernel, 0.7, 1, 1);
    EXPECT_EQ(watch.sizes(), (std::vector<std::size_t>{4096, 4096}));
    EXPECT_EQ(watch.outstanding(), 0);
}

TEST(DgemvFallbacks, Path5AddsColumnsWithoutItsBuffer) {
    VORN_FORCE(setup::AVX2);
    const MemoryWatch watch(refuse_all());
    GemvOperands g('N', 31, 7, {-2, 3}, random_reals);
    const Spread expected = g.plain(0.7, 0.3, true);
    g.run(vorn_blas_avx2_dgemv_kernel, 0.7, 0.3, 1);
    EXPECT_TRUE(same_bits(g.y.cells, expected.cells));
    EXPECT_EQ(watch.refused(), 1);
}

// The products of column j with alpha * x.
Terms scaled_column(const GemvOperands& g, i64 j, double alpha) {
    Terms terms;
    for (i64 i = 0; i < g.m; ++i)
        terms.push_back(g.a(i, j) * (alpha * g.x[j]));
    return terms;
}

TEST(DgemvFallbacks, Path2TakesAddressesThatAreNoMultipleOf8) {
    VORN_FORCE(setup::SSSE3);
    const Placement odd{8, 3};
    for (GemvLayout layout : {GemvLayout{.a = odd}, {.x = odd}, {.y = odd}}) {
        const auto column = [](const Column& c) {
            const bool aligned = reinterpret_cast<std::uintptr_t>(c.g.a.data()) % 8 == 0;
            return in_eight_chains(c.terms(), aligned ? c.phase_of(0) : c.size()) * c.alpha + c.y;
        };
        GemvOperands transposed('T', 27, 9, layout, random_reals),
            plain('N', 27, 9, layout, random_reals);
        const Spread sums = summed(transposed, 0.7, column), columns = plain.plain(0.7, 0.3);
        transposed.run(vorn_blas_ssse3_dgemv_kernel, 0.7, 1, 1);
        plain.run(vorn_blas_ssse3_dgemv_kernel, 0.7, 0.3, 1);
        EXPECT_TRUE(same_bits(transposed.y.cells, sums.cells));
        EXPECT_TRUE(same_bits(plain.y.cells, columns.cells));

        layout.incy = 0;
        GemvOperands g('N', 27, 9, layout, random_reals);
        double y = g.y[0];
        for (i64 j = 0; j < g.n; ++j)
            y = in_eight_chains(scaled_column(g, j, 0.7),
                                layout.a.offset ? g.m : phase(g.a.data() + j * g.a.ld), y);
        g.run(vorn_blas_ssse3_dgemv_kernel, 0.7, 1, 1);
        EXPECT_EQ(g.y[0], y);
    }
}

TEST(DgemvIncrementZero, TheGenericKernelsAddAllRowsToTheOneElement) {
    for (int repeat = 0; repeat < 20; ++repeat) {
        GemvOperands g('N', 19, 6, {.incx = 0, .incy = 0}, random_reals);
        double s[4] = {g.y[0]};
        for (i64 i = 0; i < g.m; ++i) {
            if (i == 16)
                s[0] = (s[0] + s[2]) + (s[1] + s[3]);
            for (i64 j = 0; j < 4; ++j)
                s[i < 16 ? i % 4 : 0] += g.a(i, j) * (0.7 * g.x[j]);
        }
        for (i64 j = 4; j < g.n; ++j)
            s[0] = in_eight_chains(scaled_column(g, j, 0.7), 0, s[0]);
        g.run(vorn_blas_repro_dgemv_kernel, 0.7, 1, 1);
        ASSERT_EQ(g.y[0], s[0]);

        GemvOperands transposed('T', 19, 6, {.incy = 0}, random_reals);
        const Spread expected = summed(transposed, 0.7, on_generic_path<true>);
        transposed.run(vorn_blas_generic_dgemv_kernel, 0.7, 1, 1);
        ASSERT_EQ(transposed.y[0], expected[0]);
    }
}

TEST(DgemvIncrementZero, BlocksKeepTheLastCopyOfY) {
    VORN_FORCE(setup::SSE42);
    GemvOperands g('N', 5, 3, {.incy = 0}, small_integers);
    const Spread expected = g.plain(2, 1);
    g.run(vorn_blas_sse42_dgemv_kernel, 2, 1, 1);
    EXPECT_EQ(g.y[0], expected[0]);
}

TEST(DgemvIncrementZero, BetaGoesRoundTheLanesOfAVector) {
    VORN_FORCE(setup::AVX);
    for (int repeat = 0; repeat < 20; ++repeat) {
        const double beta = random_reals();
        const auto times = [&](double y, int count) {
            for (; count > 0; --count)
                y *= beta;
            return y;
        };
        const auto in_four = [&](double y, int each) {
            return (times(y, each) * times(1, each)) * (times(1, each) * times(1, each));
        };
        GemvOperands wide('N', 43, 1, {.incy = 0}, random_reals), narrow = wide;
        const double y = wide.y[0];
        wide.run(vorn_blas_avx_dgemv_kernel, 0, beta, 1);
        narrow.run(vorn_blas_repro_dgemv_kernel, 0, beta, 1);
        ASSERT_EQ(wide.y[0], times(in_four(in_four(y, 8), 2), 3));
        ASSERT_EQ(narrow.y[0], times(times(y, 20) * times(1, 20), 3));
    }
}

} // namespace
} // namespace vorn::test
