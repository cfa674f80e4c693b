#include "level3/dger.h"
#include "service/repro.h"
#include "support/process.h"
#include "support/vectors.h"

namespace vorn::test {
namespace {

TEST(DgerPlan, EachThreadGetsAtLeast32Columns) {
    for (const auto& [n, offered, threads] :
         {std::tuple{127, 8, 1}, {128, 8, 4}, {257, 8, 8}, {129, 64, 4}, {999, 1, 1}})
        EXPECT_EQ(dger_threads(n, offered), threads) << n;
}

TEST(DgerPlan, ChunksAreEqualButForTheLast) {
    for (int number = 0; number < 8; ++number)
        EXPECT_EQ(dger_chunk(257, number, 8), (Share{33 * number, number < 7 ? 33 : 26}));
    EXPECT_EQ(dger_chunk(3201, 96, 100).count, 33);
    EXPECT_EQ(dger_chunk(3201, 98, 100).count, 0);
}

TEST(DgerPlan, BranchesBelowSse42StaySerial) {
    using namespace branch;
    for (const auto& [branch, native, threaded] : {std::tuple{OFF, SSE2, true},
                                                   {COMPATIBLE, AVX, false},
                                                   {SSE4_1, AVX, false},
                                                   {SSE4_2, AVX, true},
                                                   {AUTO, SSSE3, false},
                                                   {AUTO, SSE4_2, true}})
        EXPECT_EQ(dger_may_thread(branch, native), threaded) << branch << " on " << native;
}

using DgerDriver = OnPath;

TEST_P(DgerDriver, ThreadsChangeNoBitOfThePathsKernel) {
    Dger* kernel = dispatch<Dger>({vorn_blas_avx512_dger_kernel, vorn_blas_avx512_zep_dger_kernel,
                                   vorn_blas_avx2_dger_kernel, vorn_blas_avx_dger_kernel,
                                   vorn_blas_sse42_dger_kernel, vorn_blas_ssse3_dger_kernel,
                                   vorn_blas_generic_dger_kernel, vorn_blas_repro_dger_kernel},
                                  GetParam().target);
    offer_threads(8);
    for (const i64 incy : {1, -2, 0}) {
        const double alpha = 0.7;
        Spread x(19, 2), y(257, incy);
        x.cells.fill(random_reals), y.cells.fill(random_reals);
        Stored a('N', 19, 257, {.gap = 1});
        Stored serial = a.fill(random_reals);
        vorn_blas_xdger(&a.rows, &a.cols, &alpha, x.data(), &x.inc, y.data(), &y.inc, a.data(),
                        &a.ld);
        kernel(&a.rows, &a.cols, &alpha, x.data(), &x.inc, y.data(), &y.inc, serial.data(), &a.ld);
        EXPECT_TRUE(same_bits(a, serial)) << incy;
    }
}

INSTANTIATE_TEST_SUITE_P(All, DgerDriver, testing::ValuesIn(setup::RUNNING), SetupName());

} // namespace
} // namespace vorn::test
