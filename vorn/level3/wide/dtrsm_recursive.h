// Code path 5's solve for a triangle with an extreme diagonal (extreme_diagonal.h). It is cut into
// diagonal blocks, level by level, and only a block with such an entry divides. All runs on the
// calling thread and keeps no state; no argument is checked.
#pragma once

#include "kernels/triangular/small_routines.h"

// The blocks of one level. A table is an array of these, the largest blocks first.
struct vorn_dtrsm_block_table {
    // Along the triangle, its diagonal blocks; across it, the chunks of B. On the right side, an
    // m_block of -1 is all rows.
    vorn::i64 m_block = 0, n_block = 0;
    // Whether an update reads the part of the stored A in a diagonal block's rows, or in its
    // columns.
    vorn::i64 row_panel = 0;
    // Of the last level: room for a block's packed triangle, and for 8 of its solutions.
    double *base_work1 = nullptr, *base_work2 = nullptr;
};

// With a context, the updates go through the two hooks.
struct vorn_dtrsm_context {
    std::int32_t tag = 0; // for the update hook
};

namespace vorn::wide {

// B := the solution, for a B that is scaled already: alpha points to 1. The flags say that A is
// upper, that its letter is N and that it is T; `last` is the index of the table's last level.
using SolveBlocks = void(const bool* upper, const bool* notrans, const bool* trans_t,
                         const char* diag, const i64* m, const i64* n, const double* alpha,
                         const double* a, const i64* lda, double* b, const i64* ldb, i64 level,
                         const i64* last, const vorn_dtrsm_block_table* table,
                         vorn_dtrsm_context* context);

} // namespace vorn::wide

// The whole operation, with the letters of the unpacked solve, which it calls for want of a buffer.
vorn::TriangularOperation vorn_blas_avx2_dtrsm_recursive_driver;

vorn::wide::SolveBlocks vorn_blas_avx2_dtrsm_recursive_left, vorn_blas_avx2_dtrsm_recursive_right;

// One diagonal block, in the work areas of `level`.
vorn::wide::SolveBlocks vorn_blas_avx2_dtrsm_base_left, vorn_blas_avx2_dtrsm_base_right;

// Before each update; on one thread there is nothing to wait for.
void vorn_blas_avx2_dtrsm_sync_hook(vorn::i64, vorn::i64, vorn::i64, vorn_dtrsm_context* context);

// The update itself: DGEMM with the first thirteen arguments.
void vorn_blas_avx2_dtrsm_update_hook(const char* transa, const char* transb, const vorn::i64* m,
                                      const vorn::i64* n, const vorn::i64* k, const double* alpha,
                                      const double* a, const vorn::i64* lda, const double* b,
                                      const vorn::i64* ldb, const double* beta, double* c,
                                      const vorn::i64* ldc, std::int32_t tag,
                                      vorn_dtrsm_context* context);
