// The sums that end a product whose k was split. Both routines work on the rows below `rows` of the
// columns from `first` up to `end`; the partial matrices lie `stride` elements apart. Integer sums
// wrap. The second argument and the letter are not read.
#pragma once

#include "kernels/index.h"

namespace vorn {

// C += the partial matrices of all groups but the first, which wrote into C.
using SumPartials = void(i64 rows, i64, i64 first, i64 end, char, std::int32_t* c, i64 ldc,
                         const std::int32_t* partials, i64 ld, i64 stride, i64 groups);

// C := beta * C + `count` partial matrices. For a beta other than 0 and 1 in single precision,
// truncated and saturated.
using SumPartialsScaled = void(i64 rows, i64, i64 first, i64 end, char, const float* beta,
                               std::int32_t* c, i64 ldc, const std::int32_t* partials, i64 ld,
                               i64 stride, i64 count);

} // namespace vorn

vorn::SumPartials vorn_blas_gemm_s8u8s32_sum_partials, vorn_blas_gemm_s16s16s32_sum_partials;
vorn::SumPartialsScaled vorn_blas_gemm_s8u8s32_sum_partials_scaled,
    vorn_blas_gemm_s16s16s32_sum_partials_scaled;
