#include "kernels/dgemm/narrow/direct.h"

using namespace vorn;

VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_nn_8x4_bx, direct<direct_n<false>, Beta::any>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_nn_8x4_b0, direct<direct_n<false>, Beta::zero>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_nn_m6k6_bx, direct<direct_n<false, 6>, Beta::any>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_nn_m6k6_b0, direct<direct_n<false, 6>, Beta::zero>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_nn_m9k9_b0, direct<direct_n<false, 9>, Beta::zero>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_nn_m12k12_b0, direct<direct_n<false, 12>, Beta::zero>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_nt_8x4_bx, direct<direct_n<true>, Beta::any>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_nt_8x4_b0, direct<direct_n<true>, Beta::zero>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_tn_4x2_bx, direct<direct_tn, Beta::any>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_tn_4x2_b0, direct<direct_tn, Beta::zero>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_tt_4x8_bx, direct<direct_tt, Beta::any>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_direct_tt_4x8_b0, direct<direct_tt, Beta::zero>)

namespace {

Dgemm* kernel_for(bool plain_a, bool plain_b, i64 m, i64 k, bool beta_zero) {
    const auto either = [&](Dgemm* b0, Dgemm* bx) { return beta_zero ? b0 : bx; };
    if (!plain_a && plain_b)
        return either(vorn_blas_avx_dgemm_direct_tn_4x2_b0, vorn_blas_avx_dgemm_direct_tn_4x2_bx);
    if (!plain_a)
        return either(vorn_blas_avx_dgemm_direct_tt_4x8_b0, vorn_blas_avx_dgemm_direct_tt_4x8_bx);
    if (!plain_b)
        return either(vorn_blas_avx_dgemm_direct_nt_8x4_b0, vorn_blas_avx_dgemm_direct_nt_8x4_bx);
    if (m == k && m == 6)
        return either(vorn_blas_avx_dgemm_direct_nn_m6k6_b0, vorn_blas_avx_dgemm_direct_nn_m6k6_bx);
    if (m == k && m == 9 && beta_zero)
        return vorn_blas_avx_dgemm_direct_nn_m9k9_b0;
    if (m == k && m == 12 && beta_zero)
        return vorn_blas_avx_dgemm_direct_nn_m12k12_b0;
    return either(vorn_blas_avx_dgemm_direct_nn_8x4_b0, vorn_blas_avx_dgemm_direct_nn_8x4_bx);
}

} // namespace

void vorn_blas_avx_dgemm_direct_small(const char* transa, const char* transb, const i64* m,
                                      const i64* n, const i64* k, const double* alpha,
                                      const double* a, const i64* lda, const double* b,
                                      const i64* ldb, const double* beta, double* c,
                                      const i64* ldc) {
    Dgemm* kernel =
        kernel_for(is_letter(*transa, 'N'), is_letter(*transb, 'N'), *m, *k, *beta == 0);
    kernel(transa, transb, m, n, k, alpha, a, lda, b, ldb, beta, c, ldc);
}
