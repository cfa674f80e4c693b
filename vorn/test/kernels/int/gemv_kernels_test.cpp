#include "kernels/int/gemv_kernels.h"
#include "kernels/round.h"
#include "panels.h"
#include "plain_dot.h"
#include "support/process.h"

#include <cmath>

namespace vorn::test {
namespace {

using Cells = std::vector<std::int32_t>;

enum class Clamps { nothing, whole_groups, everything };

struct Kernels {
    const char* name;
    DotKernelA* a;
    DotKernelB* b;
    Features needs;
    Clamps clamps;

    friend void PrintTo(const Kernels& kernels, std::ostream* out) { *out << kernels.name; }
};

const Kernels KERNELS[] = {
    {"vnni", vorn_blas_avx512_gemv_s8u8s32_kernel_vnni_a,
     vorn_blas_avx512_gemv_s8u8s32_kernel_vnni_b, setup::AVX512_VNNI.needs, Clamps::nothing},
    {"bw", vorn_blas_avx512_gemv_s8u8s32_kernel_bw_a, vorn_blas_avx512_gemv_s8u8s32_kernel_bw_b,
     setup::AVX512.needs, Clamps::everything},
    {"avx2", vorn_blas_avx2_gemv_s8u8s32_kernel_a, vorn_blas_avx2_gemv_s8u8s32_kernel_b,
     setup::AVX2.needs, Clamps::whole_groups},
    {"avx", vorn_blas_avx_gemv_s8u8s32_kernel_a, vorn_blas_avx_gemv_s8u8s32_kernel_b,
     setup::AVX.needs, Clamps::everything},
    {"sse42", vorn_blas_sse42_gemv_s8u8s32_kernel_a, vorn_blas_sse42_gemv_s8u8s32_kernel_b,
     setup::SSE42.needs, Clamps::everything},
};

// Matrix, vector and result end at a protected page.
template <class Matrix, class Vector>
Cells run(DotKernel<Matrix, Vector>* kernel, const LinesOfValues& rows, const std::vector<int>& x,
          const Cells& old, float alpha, float beta) {
    const i64 ld = rows.k + 5;
    Guarded<Matrix> matrix((rows.extent - 1) * ld + rows.k, 99);
    for (i64 i = 0; i < rows.extent; ++i)
        for (i64 p = 0; p < rows.k; ++p)
            matrix[i * ld + p] = Matrix(rows(i, p));
    const auto y = guarded_copy<std::int32_t>(old);
    kernel(rows.extent, rows.k, matrix.data(), ld, guarded_copy<Vector>(x).data(), y.data(), alpha,
           beta);
    return {y.begin(), y.end()};
}

class IntDotKernel : public testing::TestWithParam<Kernels> {
protected:
    void SetUp() override {
        if (!processor().has(kernels.needs))
            GTEST_SKIP() << "The processor lacks these instructions.";
    }

    template <class Matrix, class Vector>
    void check(DotKernel<Matrix, Vector>* kernel, i64 count, i64 k, int beta) const {
        const LinesOfValues rows = random_lines<Matrix>(count, k);
        const std::vector<int> x = random_lines<Vector>(1, k).values;
        const Cells old = random_lines<std::int32_t>(1, count).values;
        const i64 clamped = kernels.clamps == Clamps::nothing        ? 0
                            : kernels.clamps == Clamps::whole_groups ? k - k % 4
                                                                     : k;
        Cells expected;
        for (i64 i = 0; i < count; ++i)
            expected.push_back(wrapping_add(
                beta * old[i], plain_dot(rows.values.data() + i * k, x.data(), k, clamped)));
        EXPECT_EQ(run(kernel, rows, x, old, 1, beta), expected)
            << count << " x " << k << ", beta " << beta;
    }

    const Kernels& kernels = GetParam();
};

TEST_P(IntDotKernel, EqualsThePlainLoop) {
    for (const i64 count : {1, 13, 31, 34})
        for (const i64 k : {0, 3, 37, 64, 65, 190})
            for (const int beta : {0, 1}) {
                check(kernels.a, count, k, beta);
                check(kernels.b, count, k, beta);
            }
}

TEST_P(IntDotKernel, ClampsALastPairOnlyInAVector) {
    const std::vector<int> a{0, 0, 0, 0, 127, 127}, b{0, 0, 0, 0, 255, 255};
    const Cells expected{kernels.clamps == Clamps::everything ? 32767 : 64770};
    EXPECT_EQ(run(kernels.a, {1, 6, a}, b, {0}, 1, 0), expected);
    EXPECT_EQ(run(kernels.b, {1, 6, b}, a, {0}, 1, 0), expected);
}

TEST_P(IntDotKernel, WrapsWithAlpha1AndElseRoundsAndSaturates) {
    const struct {
        int product;
        std::int32_t old;
        float alpha, beta;
        std::int32_t expected;
    } cases[] = {
        {1, INT32_MAX, 1, 1, INT32_MIN},  {1, INT32_MAX, 2, 1, INT32_MAX},
        {-1, INT32_MIN, 2, 1, INT32_MIN}, {5, 9, 0.5, 0, 3},
        {-5, 9, 0.5, -0.0, -3},           {-5, 9, 0.5, 1, 7},
        {1, 9, NAN, 0, INT32_MIN},
    };
    for (const auto& c : cases)
        EXPECT_EQ(run(kernels.a, {1, 1, {c.product}}, {1}, {c.old}, c.alpha, c.beta),
                  Cells{c.expected})
            << c.alpha << " * " << c.product << " + " << c.beta << " * " << c.old;
}

INSTANTIATE_TEST_SUITE_P(All, IntDotKernel, testing::ValuesIn(KERNELS),
                         testing::PrintToStringParamName());

} // namespace
} // namespace vorn::test
