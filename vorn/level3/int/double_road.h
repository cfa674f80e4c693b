// The integer products on a code path without integer kernels: through that path's DGEMM, on all
// threads. Results are rounded half away from zero and saturate.
#pragma once

#include "level3/int/paths.h"

// Without memory for their panels these two do as the next two.
vorn::Xgemm<vorn::S8U8> vorn_blas_gemm_s8u8s32_v1;
vorn::Xgemm<vorn::S16S16> vorn_blas_gemm_s16s16s32_v1;

// The same results, element by element on the calling thread.
vorn::Gemm<vorn::S8U8> vorn_blas_gemm_s8u8s32_direct;
vorn::Gemm<vorn::S16S16> vorn_blas_gemm_s16s16s32_direct;

namespace vorn {

// The blocks of a matrix, one for each thread.
struct Grid {
    int rows, cols;

    bool operator==(const Grid&) const = default;
};

// For widening a matrix, or rounding it back.
Grid conversion_grid(int offered, i64 rows, i64 cols);
// For the DGEMM. Stripes are blocks of rows; without a positive number it favours whole columns.
Grid product_grid(int offered, int stripes, i64 m, i64 n);

} // namespace vorn
