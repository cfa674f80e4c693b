// C := alpha * op(A) * op(B) + beta * C in double precision, on the calling thread. Matrices are
// stored by columns; op(A) is m x k and op(B) is k x n. The arguments are not checked.
#pragma once

#include "kernels/index.h"

namespace vorn {

using Dgemm = void(const char* transa, const char* transb, const i64* m, const i64* n, const i64* k,
                   const double* alpha, const double* a, const i64* lda, const double* b,
                   const i64* ldb, const double* beta, double* c, const i64* ldc);

} // namespace vorn

// On this processor's code path.
vorn::Dgemm vorn_blas_xdgemm;

vorn::Dgemm vorn_blas_avx512_xdgemm, vorn_blas_avx512_zep_xdgemm, vorn_blas_avx2_xdgemm,
    vorn_blas_avx_xdgemm, vorn_blas_sse42_xdgemm, vorn_blas_ssse3_xdgemm, vorn_blas_generic_xdgemm,
    vorn_blas_repro_xdgemm;
