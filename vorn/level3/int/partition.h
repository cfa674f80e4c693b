// How rows, columns and depth are shared out. In every split the parts are disjoint and cover the
// whole; a part may be empty.
#pragma once

#include "level3/int/records.h"
#include "level3/share.h"

namespace vorn {

// Equal parts, and the rest for the last. The parts are one longer if that would be longer by more
// than one.
Share near_even_share(i64 length, i64 parts, i64 part);

// The first parts are one longer than the others.
Share balanced_share(i64 length, i64 parts, i64 part);

// Equal multiples of `unit`, as far as they reach: what one thread packs of a shared panel.
Share slice(i64 length, i64 parts, i64 part, i64 unit);

// Applies the partition that the plan's mode asks for, if any.
void cut_to_share(Matrix& a, Matrix& b, Matrix& c, Plan& plan, const IntDesc& desc);

} // namespace vorn

// Cuts the matrix to this thread's rows or columns; any other partition mode leaves it whole.
void vorn_blas_gemm_s8u8s32_partition_1d(vorn::Matrix& matrix, const vorn::Plan& plan,
                                         const vorn::IntDesc& desc);

// Cuts all three to this thread's cell and puts the thread into its teams. The grid may shrink; a
// thread without a cell gets empty matrices and stays idle.
void vorn_blas_gemm_s8u8s32_partition_2d(vorn::Matrix& a, vorn::Matrix& b, vorn::Matrix& c,
                                         vorn::Plan& plan, const vorn::IntDesc& desc);
