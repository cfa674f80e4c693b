// The triangular and symmetric operations without a buffer, on code paths 7 (avx512),
// 6 (avx512_zep) and 5 (avx2). They work in the caller's arrays, which are stored by columns, and
// are right for every size. No argument is checked.
//
// Letters count in either case: side L is left, uplo U upper, a transposition N none, and diag N a
// diagonal that is read; every other letter means the opposite. Of a triangular or symmetric matrix
// only the named triangle is touched. Alpha 0 reads neither A nor B, and beta 0 doesn't read C.
#pragma once

#include "kernels/index.h"

namespace vorn {

// B := alpha * op(A) * B on the left side, alpha * B * op(A) on the right, for a B of m x n. A
// solve has the inverse of op(A) in its place; it divides, and forms no reciprocal.
using TriangularOperation = void(const char* side, const char* uplo, const char* transa,
                                 const char* diag, const i64* m, const i64* n, const double* alpha,
                                 const double* a, const i64* lda, double* b, const i64* ldb);

// C := alpha * A * B + beta * C on the left side, alpha * B * A + beta * C on the right.
using Dsymm = void(const char* side, const char* uplo, const i64* m, const i64* n,
                   const double* alpha, const double* a, const i64* lda, const double* b,
                   const i64* ldb, const double* beta, double* c, const i64* ldc);

// These three change one triangle of a C of order n; op(A) is n x k.

// C := alpha * op(A) * op(A)' + beta * C
using Dsyrk = void(const char* uplo, const char* trans, const i64* n, const i64* k,
                   const double* alpha, const double* a, const i64* lda, const double* beta,
                   double* c, const i64* ldc);

// C := alpha * (op(A) * op(B)' + op(B) * op(A)') + beta * C
using Dsyr2k = void(const char* uplo, const char* trans, const i64* n, const i64* k,
                    const double* alpha, const double* a, const i64* lda, const double* b,
                    const i64* ldb, const double* beta, double* c, const i64* ldc);

// C := alpha * op(A) * op(B) + beta * C
using Dgemmt = void(const char* uplo, const char* transa, const char* transb, const i64* n,
                    const i64* k, const double* alpha, const double* a, const i64* lda,
                    const double* b, const i64* ldb, const double* beta, double* c, const i64* ldc);

} // namespace vorn

vorn::TriangularOperation vorn_blas_avx512_dtrsm_small, vorn_blas_avx512_zep_dtrsm_small,
    vorn_blas_avx2_dtrsm_small;
vorn::TriangularOperation vorn_blas_avx512_dtrmm_small, vorn_blas_avx512_zep_dtrmm_small,
    vorn_blas_avx2_dtrmm_small;
vorn::Dsymm vorn_blas_avx512_dsymm_small, vorn_blas_avx512_zep_dsymm_small,
    vorn_blas_avx2_dsymm_small;
vorn::Dsyrk vorn_blas_avx512_dsyrk_small, vorn_blas_avx512_zep_dsyrk_small,
    vorn_blas_avx2_dsyrk_small;
vorn::Dsyr2k vorn_blas_avx512_dsyr2k_small, vorn_blas_avx512_zep_dsyr2k_small,
    vorn_blas_avx2_dsyr2k_small;
vorn::Dgemmt vorn_blas_avx512_dgemmt_small, vorn_blas_avx512_zep_dgemmt_small,
    vorn_blas_avx2_dgemmt_small;
