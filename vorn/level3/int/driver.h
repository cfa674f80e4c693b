// The choice of a road for an integer product whose arguments were checked: as a matrix-vector
// product, through double precision, on the calling thread, or on several.
#pragma once

#include "level3/int/paths.h"

vorn::Xgemm<vorn::S8U8> vorn_blas_gemm_s8u8s32_internal;
vorn::Xgemm<vorn::S16S16> vorn_blas_gemm_s16s16s32_internal;

// Describes one operand, without offsets yet. Either letter may be null; an offset letter that
// isn't F, C or R leaves the descriptor its offset routine. The first two arguments have no effect.
void vorn_blas_gemm_s8u8s32_matrix_desc_init(const void*, const void*, const char* trans,
                                             const char* offset, vorn::i64 rows, vorn::i64 cols,
                                             const void* data, vorn::i64 elem_size, vorn::i64 ld,
                                             vorn_l3_matrix_desc& matrix);

namespace vorn {

// How many of the offered threads an m x n x k product is worth on a path with native kernels.
int threads_worth(int path, int offered, i64 m, i64 n, i64 k);

} // namespace vorn
