// y := alpha * op(A) * x + beta * y, with the arguments of the kernels. They are not checked, and
// no increment may be 0. With threads the last bits may differ from those of one kernel call.
#pragma once

#include "kernels/level2/routines.h"

// Takes threads where they pay.
void vorn_blas_xdgemv(const char* trans, const vorn::i64* m, const vorn::i64* n,
                      const double* alpha, const double* a, const vorn::i64* lda, const double* x,
                      const vorn::i64* incx, const double* beta, double* y, const vorn::i64* incy);

// Asks for so many threads, and does with fewer.
void vorn_blas_dgemv_omp(vorn::i64 threads, const char* trans, const vorn::i64* m,
                         const vorn::i64* n, const double* alpha, const double* a,
                         const vorn::i64* lda, const double* x, const vorn::i64* incx,
                         const double* beta, double* y, const vorn::i64* incy);

// On this processor's code path.
vorn::DgemvKernel vorn_blas_dgemv_kernel;

vorn::DgemvKernel vorn_blas_avx2_dgemv_kernel;
