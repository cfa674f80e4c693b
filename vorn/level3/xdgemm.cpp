#include "level3/xdgemm.h"

#include "level3/dispatch.h"

using namespace vorn;

void vorn_blas_xdgemm(const char* transa, const char* transb, const i64* m, const i64* n,
                      const i64* k, const double* alpha, const double* a, const i64* lda,
                      const double* b, const i64* ldb, const double* beta, double* c,
                      const i64* ldc) {
    static Dgemm* const routine = dispatch<Dgemm>({.avx512 = vorn_blas_avx512_xdgemm,
                                                   .avx512_zep = vorn_blas_avx512_zep_xdgemm,
                                                   .avx2 = vorn_blas_avx2_xdgemm,
                                                   .avx = vorn_blas_avx_xdgemm,
                                                   .sse42 = vorn_blas_sse42_xdgemm,
                                                   .ssse3 = vorn_blas_ssse3_xdgemm,
                                                   .generic = vorn_blas_generic_xdgemm,
                                                   .repro = vorn_blas_repro_xdgemm});
    routine(transa, transb, m, n, k, alpha, a, lda, b, ldb, beta, c, ldc);
}
