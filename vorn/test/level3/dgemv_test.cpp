#include "level3/dgemv.h"
#include "support/process.h"
#include "support/sums.h"
#include "support/vectors.h"

#include <omp.h>

namespace vorn::test {
namespace {

constexpr bool N = false, T = true;

TEST(DgemvPlan, SmallProductsStaySerial) {
    EXPECT_TRUE(dgemv_is_small({N, 111, 100}, path::AVX));
    EXPECT_FALSE(dgemv_is_small({N, 112, 100}, path::AVX));
    EXPECT_TRUE(dgemv_is_small({T, 63, 63}, path::SSE4_2));
    EXPECT_FALSE(dgemv_is_small({T, 1, 64}, path::SSE4_2));
}

TEST(DgemvPlan, ThreadsNeedEnoughWorkEach) {
    const struct {
        DgemvShape shape;
        i64 offered;
        bool dynamic;
        i64 threads;
    } cases[] = {{{N, 5000, 5000}, 1, true, 1}, {{N, 4, 512}, 8, true, 8},
                 {{N, 4, 511}, 8, true, 1},     {{N, 511, 28}, 8, true, 8},
                 {{N, 511, 27}, 8, true, 1},    {{N, 512, 48}, 8, true, 8},
                 {{N, 512, 47}, 8, true, 1},    {{N, 1024, 64}, 16, false, 16},
                 {{N, 1024, 40}, 16, true, 13}, {{N, 1024, 40}, 16, false, 1},
                 {{N, 15, 1000}, 16, true, 1},  {{T, 10000, 1}, 8, true, 8},
                 {{T, 9999, 7}, 8, true, 1},    {{T, 256, 64}, 8, true, 8},
                 {{T, 255, 64}, 8, true, 1},    {{T, 64, 512}, 8, true, 8},
                 {{T, 63, 512}, 8, true, 1},    {{T, 100, 200}, 16, true, 6}};
    for (const auto& [shape, offered, dynamic, threads] : cases)
        EXPECT_EQ(dgemv_threads(shape, offered, dynamic), threads) << shape.m << " x " << shape.n;
}

TEST(DgemvPlan, AShortYIsFormedByEveryThread) {
    EXPECT_EQ(dgemv_split({N, 100, 512}, 8), DgemvSplit::columns_with_sums);
    EXPECT_EQ(dgemv_split({N, 50, 600}, 8), DgemvSplit::rows);
    EXPECT_EQ(dgemv_split({N, 4008, 512}, 8), DgemvSplit::rows);
    EXPECT_EQ(dgemv_split({T, 20000, 50}, 8), DgemvSplit::rows_with_sums);
    EXPECT_EQ(dgemv_split({T, 20000, 101}, 8), DgemvSplit::columns);
}

TEST(DgemvPlan, SharesOfRowsMeetAtCacheLines) {
    const Share shares[] = {{0, 13}, {13, 16}, {29, 6}, {35, 0}};
    for (int member = 0; member < 4; ++member)
        EXPECT_EQ(dgemv_row_share(35, 3, member, 4), shares[member]) << member;
}

auto on_threads(i64 threads) {
    return [threads](auto... arguments) { vorn_blas_dgemv_omp(threads, arguments...); };
}

// One shape for each split.
template <class Function>
void expect_exact(Function routine) {
    for (const auto& [trans, m, n] :
         {std::tuple{'N', 100, 512}, {'N', 50, 600}, {'T', 20000, 50}, {'T', 300, 70}})
        for (const auto& [incx, incy, beta] : {std::tuple{1, 1, 0.0}, {-2, -3, 2.0}}) {
            GemvOperands g(trans, m, n, {incx, incy, 1}, small_integers);
            if (beta == 0)
                g.y.cells.fill([] { return NOT_A_NUMBER; });
            const Spread expected = g.plain(-2, beta);
            g.run(routine, -2, beta);
            EXPECT_TRUE(equal(g.y.cells, expected.cells)) << trans << ", " << m << " x " << n;
        }
}

using DgemvDriver = OnPath;

TEST_P(DgemvDriver, IsExactOnEverySplit) {
    const MemoryWatch watch;
    offer_threads(3);
    expect_exact(vorn_blas_xdgemv);
    EXPECT_EQ(watch.requests().empty(), GetParam().path < path::SSSE3) << "only threads need sums";
    expect_exact(on_threads(8));
    EXPECT_EQ(watch.outstanding(), 0);
}

TEST_P(DgemvDriver, CallsTheKernelOfItsPath) {
    vorn_dgemv_kernel_type* kernel = dispatch<vorn_dgemv_kernel_type>(
        {vorn_blas_avx512_dgemv_kernel, vorn_blas_avx512_zep_dgemv_kernel,
         vorn_blas_avx2_dgemv_kernel, vorn_blas_avx_dgemv_kernel, vorn_blas_sse42_dgemv_kernel,
         vorn_blas_ssse3_dgemv_kernel, vorn_blas_generic_dgemv_kernel,
         vorn_blas_repro_dgemv_kernel},
        GetParam().target);
    GemvOperands g('T', 63, 63, {}, random_reals), direct = g;
    g.run(vorn_blas_xdgemv, 0.7, 0.3);
    direct.run(kernel, 0.7, 0.3, 1);
    EXPECT_TRUE(same_bits(g.y.cells, direct.y.cells));
}

INSTANTIATE_TEST_SUITE_P(All, DgemvDriver, testing::ValuesIn(setup::RUNNING), SetupName());

// OpenMP reads its limit when the process starts.
TEST(DgemvThreadsDeathTest, ASmallerTeamDoesAllTheWork) {
    start_afresh();
    setenv("OMP_THREAD_LIMIT", "3", 1);
    EXPECT_EXIT(
        {
            expect_exact(on_threads(8));
            std::_Exit(HasFailure() || omp_get_thread_limit() != 3);
        },
        testing::ExitedWithCode(0), "");
    unsetenv("OMP_THREAD_LIMIT");
}

TEST(DgemvThreads, ARefusedBufferGivesTheBitsOfOneKernelCall) {
    const MemoryWatch watch(refuse_all());
    for (const auto& [trans, m, n] : {std::tuple{'N', 100, 512}, {'T', 20000, 50}}) {
        GemvOperands g(trans, m, n, {}, random_reals), serial = g;
        g.run(on_threads(8), 0.7, 0.3);
        serial.run(vorn_blas_dgemv_kernel, 0.7, 0.3, 1);
        EXPECT_TRUE(same_bits(g.y.cells, serial.y.cells));
    }
    EXPECT_EQ(watch.sizes(), (std::vector<std::size_t>{100 * 8 * 8, 50 * 8 * 8}));
}

// Each of 10 threads finds one product in its share.
TEST(DgemvThreads, PartialSumsAreAddedInEightChains) {
    for (const auto& [trans, m, n] : {std::tuple{'N', 40, 640}, {'T', 10000, 40}}) {
        GemvOperands g(trans, m, n, {}, random_reals);
        const i64 share = g.x.length / 10;
        for (i64 p = 0; p < g.x.length; ++p)
            g.x.set(p, p % share == 0);
        Spread expected = g.y;
        for (i64 i = 0; i < g.y.length; ++i) {
            Terms partial;
            for (i64 p = 0; p < g.x.length; p += share)
                partial.push_back(g.a(i, p));
            const double old = g.y[i] * 0.3;
            expected.set(i, trans == 'N' ? old + in_eight_chains(partial)
                                         : in_eight_chains(partial, 0, old));
        }
        g.run(on_threads(10), 1, 0.3);
        EXPECT_TRUE(same_bits(g.y.cells, expected.cells)) << trans;
    }
}

} // namespace
} // namespace vorn::test
