// What code path 3 borrows from path 4.
#pragma once

#include "level3/int/buffers.h"
#include "level3/int/framework.h"

namespace vorn {

constexpr RegisterBlock NARROW_BLOCK{16, 2};
constexpr BlockLimits NARROW_LIMITS{.whole_k = 256, .kb = 256, .mb = 4096, .nb = 256};

} // namespace vorn

vorn::FinishBlocking vorn_blas_avx_gemm_s8u8s32_blocking_finish;
