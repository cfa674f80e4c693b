// The routines of code paths 4 to 0 for products that are too small or too thin for the panel
// kernels. They check no argument, allocate nothing and need no alignment. Every letter but N and n
// transposes. Beta 0 doesn't read C.
#pragma once

#include "kernels/dgemm/signatures.h"

vorn::DgemmScale vorn_blas_avx_dgemm_scale_c, vorn_blas_sse42_dgemm_scale_c,
    vorn_blas_ssse3_dgemm_scale_c, vorn_blas_generic_dgemm_scale_c, vorn_blas_repro_dgemm_scale_c;

// A product of any size on the caller's arrays. Alpha 0 still reads A and B. The last bits of
// `ssse3` and `generic` depend on the arrays' addresses.
vorn::Dgemm vorn_blas_avx_dgemm_small, vorn_blas_sse42_dgemm_small, vorn_blas_ssse3_dgemm_small,
    vorn_blas_generic_dgemm_small, vorn_blas_repro_dgemm_small;

// The same, in blocks of C that stay in registers. It chooses one of the kernels below.
vorn::Dgemm vorn_blas_avx_dgemm_direct_small;

// Each takes the letters from its name, and m and k too where it has them; `_b0` takes beta as 0.
vorn::Dgemm vorn_blas_avx_dgemm_direct_nn_8x4_bx, vorn_blas_avx_dgemm_direct_nn_8x4_b0,
    vorn_blas_avx_dgemm_direct_nn_m6k6_bx, vorn_blas_avx_dgemm_direct_nn_m6k6_b0,
    vorn_blas_avx_dgemm_direct_nn_m9k9_b0, vorn_blas_avx_dgemm_direct_nn_m12k12_b0,
    vorn_blas_avx_dgemm_direct_nt_8x4_bx, vorn_blas_avx_dgemm_direct_nt_8x4_b0,
    vorn_blas_avx_dgemm_direct_tn_4x2_bx, vorn_blas_avx_dgemm_direct_tn_4x2_b0,
    vorn_blas_avx_dgemm_direct_tt_4x8_bx, vorn_blas_avx_dgemm_direct_tt_4x8_b0;

// For the k in the name and beta 1, with the same bits on all paths. If alpha or k is 0 they scale
// C by beta; otherwise any beta but 1 leaves C as it is.
vorn::Dgemm vorn_blas_avx_dgemm_tiny_k1, vorn_blas_avx_dgemm_tiny_k2, vorn_blas_avx_dgemm_tiny_k3,
    vorn_blas_avx_dgemm_tiny_k4, vorn_blas_avx_dgemm_tiny_k5, vorn_blas_avx_dgemm_tiny_k6,
    vorn_blas_avx_dgemm_tiny_k7, vorn_blas_avx_dgemm_tiny_k8, vorn_blas_avx_dgemm_tiny_k9,
    vorn_blas_avx_dgemm_tiny_k10;
vorn::Dgemm vorn_blas_sse42_dgemm_tiny_k1, vorn_blas_sse42_dgemm_tiny_k2,
    vorn_blas_sse42_dgemm_tiny_k3, vorn_blas_sse42_dgemm_tiny_k4, vorn_blas_sse42_dgemm_tiny_k5,
    vorn_blas_sse42_dgemm_tiny_k6, vorn_blas_sse42_dgemm_tiny_k7, vorn_blas_sse42_dgemm_tiny_k8,
    vorn_blas_sse42_dgemm_tiny_k9, vorn_blas_sse42_dgemm_tiny_k10;
vorn::Dgemm vorn_blas_ssse3_dgemm_tiny_k1, vorn_blas_ssse3_dgemm_tiny_k2,
    vorn_blas_ssse3_dgemm_tiny_k3, vorn_blas_ssse3_dgemm_tiny_k4, vorn_blas_ssse3_dgemm_tiny_k5,
    vorn_blas_ssse3_dgemm_tiny_k6, vorn_blas_ssse3_dgemm_tiny_k7, vorn_blas_ssse3_dgemm_tiny_k8,
    vorn_blas_ssse3_dgemm_tiny_k9, vorn_blas_ssse3_dgemm_tiny_k10;

namespace vorn {

// The m rows that a block has beyond the panel kernel's: C := A * op(B) for beta 0, else
// C += A * op(B). `a` is the last strip of the packed A. In mode 2 `b` is the packed B and `ldb`
// the distance of its strips; in any other mode B lies in place. `transa`, `alpha` and `lda` aren't
// read.
using DgemmLastRows = void(const char* transa, const char* transb, const i64* m, const i64* n,
                           const i64* k, const double* alpha, const double* a, const i64* lda,
                           const double* b, const i64* ldb, const double* beta, double* c,
                           const i64* ldc, std::int32_t mode);

} // namespace vorn

// For one row on path 3, and for up to three on path 2.
vorn::DgemmLastRows vorn_blas_sse42_dgemm_kernel_mtail, vorn_blas_ssse3_dgemm_kernel_mtail,
    vorn_blas_ssse3_dgemm_kernel_mtail_sse41;
