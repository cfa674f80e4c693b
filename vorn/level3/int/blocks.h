// Blocks of the matrices of an integer product.
#pragma once

#include "level3/records.h"

namespace vorn {

// Describes the block of rows x cols whose first element is (i, j), with its own offsets and sums.
using Submatrix = void(i64 i, i64 rows, i64 j, i64 cols, const Matrix& whole, Matrix& block);

} // namespace vorn

vorn::Submatrix vorn_blas_gemm_s8u8s32_submatrix, vorn_blas_avx512_gemm_s8u8s32_submatrix,
    vorn_blas_avx512_zep_gemm_s8u8s32_submatrix, vorn_blas_avx2_gemm_s8u8s32_submatrix,
    vorn_blas_avx_gemm_s8u8s32_submatrix;

// Y += X and Y := X, for 32-bit values stored by columns and in Y's size. Only in the upper
// triangle if Y is marked `upper`, else only in the lower one if X is marked `lower`.
void vorn_blas_gemm_s8u8s32_add_block(const vorn::Matrix& x, const vorn::Matrix& y);
void vorn_blas_gemm_s8u8s32_copy_block(const vorn::Matrix& x, const vorn::Matrix& y);

namespace vorn {

inline Matrix block_of(const Matrix& whole, i64 i, i64 rows, i64 j, i64 cols,
                       Submatrix* submatrix = vorn_blas_gemm_s8u8s32_submatrix) {
    Matrix block;
    submatrix(i, rows, j, cols, whole, block);
    return block;
}

// Some lines of a panel that holds `depth` values of each. Where a line begins depends on the
// depth, so this is not a block of the panel as it was allocated.
inline Matrix lines_of(Matrix panel, i64 depth, i64 first, i64 lines) {
    panel.rows = depth;
    return block_of(panel, 0, depth, first, lines);
}

// Column j of 32-bit values that are stored by columns.
inline std::int32_t* column_of(const Matrix& matrix, i64 j) {
    return static_cast<std::int32_t*>(matrix.data) + j * matrix.ld;
}

} // namespace vorn
