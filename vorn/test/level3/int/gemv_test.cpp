#include "kernels/round.h"
#include "level3/int/dispatchers.h"
#include "support/guarded.h"
#include "support/process.h"

#include <numeric>
#include <random>

using namespace vorn;
using namespace vorn::test;

namespace {

using Cells = std::vector<std::int32_t>;

struct MatrixAndVector {
    i64 m, k, shape, incy = 1;
    float alpha = 1, beta = 0;
    i64 lda = k + 3;
    Guarded<std::uint8_t> a{std::size_t((m - 1) * lda + k)}, x{std::size_t(k)};

    // Signed bytes stay small enough that no pair is clamped.
    void fill() {
        static std::minstd_rand random;
        for (std::uint8_t& byte : shape == 0 ? a : x)
            byte = std::uint8_t(random() % 128 - 64);
        for (std::uint8_t& byte : shape == 0 ? x : a)
            byte = std::uint8_t(random());
    }

    Cells plain_product(Cells y) const {
        for (i64 i = 0; i < m; ++i) {
            double dot = 0;
            for (i64 p = 0; p < k; ++p)
                dot += shape == 0 ? std::int8_t(a[i * lda + p]) * x[p]
                                  : a[i * lda + p] * std::int8_t(x[p]);
            y[i * incy] = round_to_int32(alpha * dot + double(beta) * y[i * incy]);
        }
        return y;
    }

    Cells product(Cells y) const {
        vorn_blas_xgemv_s8u8s32(nullptr, nullptr, &m, &k, &alpha, a.data(), &lda, nullptr, x.data(),
                                nullptr, nullptr, &beta, y.data(), &incy, nullptr, shape);
        return y;
    }
};

using MatrixVector = OnPath;

TEST_P(MatrixVector, EqualsThePlainLoopWithAndWithoutMemory) {
    for (const bool has_memory : {true, false}) {
        const MemoryWatch watch(has_memory ? refuse_none() : refuse_all());
        for (const i64 m : {1, 13, 31})
            for (const i64 k : {0, 3, 37, 65})
                for (const i64 shape : {0, 1})
                    for (const i64 incy : {1, 5})
                        for (const auto& [alpha, beta] : {std::pair{1.f, 0.f}, {1, 1}, {-0.5, 1}}) {
                            MatrixAndVector x{m, k, shape, incy, alpha, beta};
                            x.fill();
                            Cells y((m - 1) * incy + 1);
                            std::iota(y.begin(), y.end(), -20);
                            ASSERT_EQ(x.product(y), x.plain_product(y))
                                << m << " x " << k << ", shape " << shape << ", alpha " << alpha
                                << ", beta " << beta;
                        }
        EXPECT_EQ(watch.outstanding(), 0);
    }
}

TEST_P(MatrixVector, ClampsPairsAsItsKernelsDo) {
    const bool has_dot_products = std::string_view(GetParam().name) == setup::AVX512_VNNI.name;
    for (const i64 shape : {0, 1}) {
        MatrixAndVector x{1, 6, shape};
        x.a[4] = x.a[5] = shape == 0 ? 127 : 255;
        x.x[4] = x.x[5] = shape == 0 ? 255 : 127;
        EXPECT_EQ(x.product({0}), Cells{has_dot_products || GetParam().path == 5 ? 64770 : 32767});
    }
}

TEST_P(MatrixVector, KeepsTheLastResultForAnIncrementOf0) {
    MatrixAndVector x{.m = 3, .k = 1, .shape = 0, .incy = 0, .beta = 1, .lda = 1};
    x.a[0] = 1, x.a[1] = 2, x.a[2] = 3, x.x[0] = 10;
    EXPECT_EQ(x.product({5}), Cells{35});
}

INSTANTIATE_TEST_SUITE_P(All, MatrixVector,
                         testing::Values(setup::AVX512_VNNI, setup::AVX512, setup::AVX2, setup::AVX,
                                         setup::SSE42),
                         SetupName());

using WithoutKernels = OnPath;

TEST_P(WithoutKernels, TheRoutinesChangeNothing) {
    EXPECT_EQ(vorn_blas_gemm_s8u8s32_kernel_kind(), through_doubles);
    EXPECT_EQ(vorn_blas_gemm_s16s16s32_kernel_kind(), through_doubles);
    MatrixAndVector x{1, 3, 0};
    EXPECT_EQ(x.product({5}), Cells{5});
    if (GetParam().path == 6)
        return;

    IntDesc desc;
    Work work;
    vorn_blas_gemm_s8u8s32_set_blocking({}, desc.blocking);
    vorn_blas_gemm_s16s16s32_set_blocking({}, desc.blocking);
    vorn_blas_gemm_s8u8s32_init_kernel_desc({}, {}, {}, {}, desc.blocking, desc);
    vorn_blas_gemm_s16s16s32_init_kernel_desc({}, {}, {}, {}, desc.blocking, desc);
    vorn_blas_gemm_s8u8s32_init_copy({}, {}, desc.blocking, work);
    vorn_blas_gemm_s16s16s32_init_copy({}, {}, desc.blocking, work);
    vorn_blas_gemm_s8u8s32_empty();
    EXPECT_TRUE(!desc.blocking.finish && !desc.driver && !work.alloc);
    EXPECT_EQ(vorn_blas_gemm_s8u8s32_one(), 1);
}

INSTANTIATE_TEST_SUITE_P(All, WithoutKernels,
                         testing::Values(setup::ZEP, setup::SSSE3, setup::GENERIC,
                                         setup::REPRO_SSE2),
                         SetupName());

} // namespace
