#include "kernels/dgemm/narrow/thin.h"
#include "level3/narrow/product.h"
#include "level3/narrow/slots.h"

using namespace vorn;
using namespace vorn::narrow;

namespace {

struct Kernels {
    struct ForMode {
        SpacedKernel *b0, *b0_aligned, *b1, *b1_aligned;
    };
    i64 m_r;
    ForMode packed, in_place;
    DgemmLastRows* last_rows;
};

constexpr Kernels SSE42{
    2,
    {vorn_blas_sse42_dgemm_kernel_mode2_b0, vorn_blas_sse42_dgemm_kernel_mode2_b0,
     vorn_blas_sse42_dgemm_kernel_mode2_b1, vorn_blas_sse42_dgemm_kernel_mode2_b1_aligned},
    {vorn_blas_sse42_dgemm_kernel_b0, vorn_blas_sse42_dgemm_kernel_b0,
     vorn_blas_sse42_dgemm_kernel_b1, vorn_blas_sse42_dgemm_kernel_b1_aligned},
    vorn_blas_sse42_dgemm_kernel_mtail};

constexpr Kernels SSSE3{
    4,
    {vorn_blas_ssse3_dgemm_kernel_mode2_b0, vorn_blas_ssse3_dgemm_kernel_mode2_b0,
     vorn_blas_ssse3_dgemm_kernel_mode2_b1, vorn_blas_ssse3_dgemm_kernel_mode2_b1},
    {vorn_blas_ssse3_dgemm_kernel_b0, vorn_blas_ssse3_dgemm_kernel_b0,
     vorn_blas_ssse3_dgemm_kernel_b1, vorn_blas_ssse3_dgemm_kernel_b1},
    vorn_blas_ssse3_dgemm_kernel_mtail};

constexpr Kernels SSE41{
    4,
    {vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b0,
     vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b0_aligned,
     vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b1,
     vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b1_aligned},
    {vorn_blas_ssse3_dgemm_kernel_sse41_b0, vorn_blas_ssse3_dgemm_kernel_sse41_b0_aligned,
     vorn_blas_ssse3_dgemm_kernel_sse41_b1, vorn_blas_ssse3_dgemm_kernel_sse41_b1_aligned},
    vorn_blas_ssse3_dgemm_kernel_mtail_sse41};

void call(const Kernels& kernels, VORN_DGEMM_PARAMETERS, double* work, std::int32_t mode) {
    const auto& [b0, b0_aligned, b1, b1_aligned] =
        mode == kernel_mode::PACKED ? kernels.packed : kernels.in_place;
    const bool aligned = reinterpret_cast<std::uintptr_t>(c) % 16 == 0 && *ldc % 2 == 0;
    SpacedKernel* kernel = *beta == 0 ? (aligned ? b0_aligned : b0) : (aligned ? b1_aligned : b1);
    const i64 strips = *m / kernels.m_r, whole = strips * kernels.m_r, rest = *m - whole;
    if (whole > 0)
        kernel(transa, transb, &whole, n, k, alpha, a, lda, b, ldb, beta, c, ldc, work);
    if (rest > 0)
        kernels.last_rows(transa, transb, &rest, n, k, alpha, a + strips * *lda, lda, b, ldb, beta,
                          c + whole, ldc, mode);
}

} // namespace

#define VORN_KERNEL_CALLBACK(name, kernels)                                                        \
    void name(VORN_DGEMM_PARAMETERS, double* work, std::int32_t mode) {                            \
        call(kernels, transa, transb, m, n, k, alpha, a, lda, b, ldb, beta, c, ldc, work, mode);   \
    }

VORN_KERNEL_CALLBACK(vorn_blas_sse42_dgemm_kernel_callback, SSE42)
VORN_KERNEL_CALLBACK(vorn_blas_ssse3_dgemm_kernel_call, SSSE3)
VORN_KERNEL_CALLBACK(vorn_blas_ssse3_dgemm_kernel_call_sse41, SSE41)

void vorn_blas_avx_dgemm_kernel_callback(const char*, const char*, const i64* m, const i64* n,
                                         const i64* k, const double* alpha, const double* a,
                                         const i64*, const double* b, const i64*,
                                         const double* beta, double* c, const i64* ldc, double*,
                                         std::int32_t) {
    AvxKernel* b0 = *k < 64 ? vorn_blas_avx_dgemm_kernel_b0 : vorn_blas_avx_dgemm_kernel_large_b0;
    AvxKernel* b1 = *k < 64 ? vorn_blas_avx_dgemm_kernel_b1 : vorn_blas_avx_dgemm_kernel_large_b1;
    (*beta == 0 ? b0 : b1)(m, n, k, alpha, a, b, c, *ldc);
}
