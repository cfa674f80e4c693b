#include "kernels/level2/routines.h"
#include "support/process.h"
#include "support/routine.h"
#include "support/vectors.h"

#include <cmath>

namespace vorn::test {
namespace {

enum class Design { fused, unfused, generic }; // the last is unfused and skips zeros

template <class Function>
struct Kernel : Routine<Function> {
    Design design;

    double add(double x, double factor, double sum) const {
        if (design == Design::generic && factor == 0)
            return sum;
        return design == Design::fused ? std::fma(x, factor, sum) : sum + x * factor;
    }
};

const Kernel<Dger> KERNELS[] = {
    {{"avx512", vorn_blas_avx512_dger_kernel, setup::HAS_AVX512}, Design::fused},
    {{"avx512_zep", vorn_blas_avx512_zep_dger_kernel, setup::HAS_AVX512F}, Design::fused},
    {{"avx2", vorn_blas_avx2_dger_kernel, setup::HAS_AVX2}, Design::fused},
    {{"avx", vorn_blas_avx_dger_kernel, feature::AVX}, Design::unfused},
    {{"sse42", vorn_blas_sse42_dger_kernel, feature::SSE4_2}, Design::unfused},
    {{"ssse3", vorn_blas_ssse3_dger_kernel, feature::SSSE3}, Design::unfused},
    {{"generic", vorn_blas_generic_dger_kernel}, Design::generic},
    {{"repro", vorn_blas_repro_dger_kernel}, Design::generic}};

class DgerKernel : public OnRoutine<Kernel<Dger>> {
protected:
    testing::AssertionResult updates(double alpha, const Spread& x, const Spread& y, Stored& a) {
        Stored expected = a.fill(random_reals);
        for (i64 j = 0; j < a.cols && alpha != 0; ++j)
            for (i64 i = 0; i < a.rows && (routine.design != Design::generic || y[j] != 0); ++i)
                expected.set(i, j, routine.add(x[i], alpha * y[j], a(i, j)));
        routine.call(&a.rows, &a.cols, &alpha, x.data(), &x.inc, y.data(), &y.inc, a.data(), &a.ld);
        return same_bits(a, expected);
    }
};

TEST_P(DgerKernel, HasTheBitsOfTheScalarLoop) {
    for (const auto& [incx, incy] : {std::pair{1, 1}, {2, -3}, {-3, 2}, {0, 0}})
        for (const i64 m : {0, 1, 6, 15, 16, 515})
            for (const i64 n : {0, 1, 2, 7, 12}) {
                Spread x(m, incx), y(n, incy);
                x.cells.fill(random_reals), y.cells.fill(random_reals);
                Stored a('N', m, n, {.gap = 1});
                ASSERT_TRUE(updates(0.7, x, y, a)) << "increments " << incx << ", " << incy;
            }
}

TEST_P(DgerKernel, SkipsAZeroFactorOnlyOnTheGenericPaths) {
    Spread x(3, 1), y(3, 1);
    x.cells.fill(random_reals).set(0, 1, INFINITY);
    y.set(0, -0.0), y.set(1, 1e-300), y.set(2, 1);
    Stored a('N', 3, 3);
    for (const double alpha : {-0.0, 1e-300, NOT_A_NUMBER})
        EXPECT_TRUE(updates(alpha, x, y, a)) << alpha;
}

INSTANTIATE_TEST_SUITE_P(All, DgerKernel, testing::ValuesIn(KERNELS),
                         testing::PrintToStringParamName());

const Kernel<Daxpy> DAXPY[] = {
    {{"avx2", vorn_blas_avx2_daxpy_kernel, setup::HAS_AVX2}, Design::fused},
    {{"generic", vorn_blas_generic_daxpy_kernel}, Design::generic},
    {{"repro", vorn_blas_repro_daxpy_kernel}, Design::generic}};

using DaxpyKernel = OnRoutine<Kernel<Daxpy>>;

TEST_P(DaxpyKernel, TakesAnyIncrementOfY) {
    for (const auto& [incx, incy] : {std::pair{-1, -1}, {1, -2}, {2, 0}}) {
        const double alpha = 0.7;
        Spread x(11, incx), y(11, incy);
        x.cells.fill(random_reals), y.cells.fill(random_reals);
        Spread expected = y;
        for (i64 i = 0; i < x.length; ++i)
            expected.set(i, routine.add(x[i], alpha, expected[i]));
        routine.call(&x.length, &alpha, x.data(), &x.inc, y.data(), &y.inc);
        EXPECT_TRUE(same_bits(y.cells, expected.cells)) << incx << ", " << incy;
    }
}

INSTANTIATE_TEST_SUITE_P(All, DaxpyKernel, testing::ValuesIn(DAXPY),
                         testing::PrintToStringParamName());

} // namespace
} // namespace vorn::test
