// The kernels of the operations on a matrix and vectors. They run on the calling thread and check
// no argument. A is m x n and stored by columns. A vector with a negative increment begins at the
// far end of its array; with increment 0 all its elements are one.
#pragma once

#include "kernels/index.h"

#include <cstddef>

// y := alpha * op(A) * x + beta * y. Every letter but N and n transposes. If m or n is 0, y stays
// as it is. Beta 0 doesn't read y, alpha 0 neither A nor x. Paths 5 to 7 promise nothing for an
// increment of 0. `flag` is 1 and isn't read.
using vorn_dgemv_kernel_type = void(const char* trans, const vorn::i64* m, const vorn::i64* n,
                                    const double* alpha, const double* a, const vorn::i64* lda,
                                    const double* x, const vorn::i64* incx, const double* beta,
                                    double* y, const vorn::i64* incy, std::int32_t flag);

namespace vorn {

// y += alpha * A * x (`_n`), or with A transposed (`_t`).
using DgemvSubKernel = void(const i64* m, const i64* n, const double* alpha, const double* a,
                            const i64* lda, const double* x, double* y);

// Likewise, with an increment for the vector of n elements.
using StridedDgemvSubKernel = void(const i64* m, const i64* n, const double* alpha, const double* a,
                                   const i64* lda, const double* x, const i64* inc, double* y);

// A += alpha * x * y^T. Alpha 0 reads nothing.
using Dger = void(const i64* m, const i64* n, const double* alpha, const double* x, const i64* incx,
                  const double* y, const i64* incy, double* a, const i64* lda);

// y += alpha * x
using Daxpy = void(const i64* n, const double* alpha, const double* x, const i64* incx, double* y,
                   const i64* incy);

// Where a kernel gets a buffer; it does without if `allocate` gives null.
struct Heap {
    void* (*allocate)(std::size_t bytes);
    void (*release)(void* buffer);
};

// The kernel of path 5, which level3/dgemv.h has under its usual name and with the library's heap.
void avx2_dgemv(const Heap& heap, const char* trans, const i64* m, const i64* n,
                const double* alpha, const double* a, const i64* lda, const double* x,
                const i64* incx, const double* beta, double* y, const i64* incy);

} // namespace vorn

// The last bits of `ssse3` and `generic` depend on the arrays' addresses.
vorn_dgemv_kernel_type vorn_blas_avx512_dgemv_kernel, vorn_blas_avx512_zep_dgemv_kernel,
    vorn_blas_avx_dgemv_kernel, vorn_blas_avx_dgemv_kernel_repro, vorn_blas_sse42_dgemv_kernel,
    vorn_blas_ssse3_dgemv_kernel, vorn_blas_generic_dgemv_kernel, vorn_blas_repro_dgemv_kernel;

vorn::DgemvSubKernel vorn_blas_avx512_dgemv_n, vorn_blas_avx512_zep_dgemv_n,
    vorn_blas_avx512_zep_dgemv_t;
vorn::StridedDgemvSubKernel vorn_blas_avx512_dgemv_t, vorn_blas_avx2_dgemv_n,
    vorn_blas_avx2_dgemv_t;

// Each takes any lda. Those of path 4 serve path 3 too, and use no AVX.
vorn::DgemvSubKernel vorn_blas_avx_dgemv_n_lda_odd, vorn_blas_avx_dgemv_n_lda_even,
    vorn_blas_avx_dgemv_t_lda_odd, vorn_blas_avx_dgemv_t_lda_even, vorn_blas_ssse3_dgemv_n_lda_odd,
    vorn_blas_ssse3_dgemv_n_lda_even, vorn_blas_ssse3_dgemv_t_lda_odd,
    vorn_blas_ssse3_dgemv_t_lda_even;

// `generic` and `repro` leave a column alone whose factor is 0.
vorn::Dger vorn_blas_avx512_dger_kernel, vorn_blas_avx512_zep_dger_kernel,
    vorn_blas_avx2_dger_kernel, vorn_blas_avx_dger_kernel, vorn_blas_sse42_dger_kernel,
    vorn_blas_ssse3_dger_kernel, vorn_blas_generic_dger_kernel, vorn_blas_repro_dger_kernel;

vorn::Daxpy vorn_blas_avx2_daxpy_kernel, vorn_blas_generic_daxpy_kernel,
    vorn_blas_repro_daxpy_kernel;
