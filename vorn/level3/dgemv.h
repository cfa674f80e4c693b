// y := alpha * op(A) * x + beta * y, with the arguments of the kernels. They are not checked, and
// no increment may be 0. With threads the last bits may differ from those of one kernel call.
#pragma once

#include "kernels/level2/routines.h"
#include "level3/share.h"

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
vorn_dgemv_kernel_type vorn_blas_dgemv_kernel;

vorn_dgemv_kernel_type vorn_blas_avx2_dgemv_kernel;

namespace vorn {

struct DgemvShape {
    bool transposed;
    i64 m, n; // of A
};

// Too small for threads on this code path, however many there are.
bool dgemv_is_small(DgemvShape shape, int path);
// How many of those offered a larger one takes. Under dynamic threading that may be some of them.
i64 dgemv_threads(DgemvShape shape, i64 offered, bool dynamic);

// What each thread gets of A. With sums, each forms a y of its own, and these are added up.
enum class DgemvSplit { rows, columns, rows_with_sums, columns_with_sums };
DgemvSplit dgemv_split(DgemvShape shape, i64 threads);

// Of DgemvSplit::rows: whole cache lines of a y that begins `offset` elements into one.
Share dgemv_row_share(i64 m, i64 offset, i64 member, i64 team);

} // namespace vorn
