// A += alpha * x * y^T, with the arguments of the kernels. They are not checked. Threads get whole
// columns, so they change no bit.
#pragma once

#include "kernels/level2/routines.h"
#include "level3/share.h"

// Takes threads where they pay.
vorn::Dger vorn_blas_xdger;

// Cuts the columns into so many chunks and asks for as many threads; it does with fewer.
void vorn_blas_dger_omp(vorn::i64 threads, const vorn::i64* m, const vorn::i64* n,
                        const double* alpha, const double* x, const vorn::i64* incx,
                        const double* y, const vorn::i64* incy, double* a, const vorn::i64* lda);

// On this processor's code path.
vorn::Dger vorn_blas_dger_kernel;

namespace vorn {

// Whether a branch of the reproducibility mode allows threads; AUTO stands for the native one.
bool dger_may_thread(int branch, int native_branch);
// How many of those offered n columns take.
i64 dger_threads(i64 n, i64 offered);

// The last ones may have no columns.
Share dger_chunk(i64 n, i64 number, i64 chunks);

} // namespace vorn
