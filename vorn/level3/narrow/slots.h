// The routines of the rows that do no arithmetic. records.h tells what each kind promises.
#pragma once

#include "level3/narrow/records.h"

// That of path 4 sets `m_block` even if it isn't 0.
vorn::narrow::BlockSizes vorn_blas_avx_dgemm_block_sizes, vorn_blas_sse42_dgemm_block_sizes,
    vorn_blas_ssse3_dgemm_block_sizes, vorn_blas_ssse3_dgemm_block_sizes_sse41;

// The first serves path 3 too.
vorn::narrow::PlanBuffers vorn_blas_avx_dgemm_buffer_sizes, vorn_blas_ssse3_dgemm_workspace_size;

vorn::narrow::AllocBuffers vorn_blas_avx_dgemm_alloc_buffers, vorn_blas_sse42_dgemm_alloc_buffers,
    vorn_blas_ssse3_dgemm_workspace_alloc;

// That of path 4 takes B as packed in every mode.
vorn::narrow::KernelCallback vorn_blas_avx_dgemm_kernel_callback,
    vorn_blas_sse42_dgemm_kernel_callback, vorn_blas_ssse3_dgemm_kernel_call,
    vorn_blas_ssse3_dgemm_kernel_call_sse41;

namespace vorn::narrow {

// Up to 256 steps are one block, up to 511 are halved, and more go in blocks of 256.
i64 depth_block(i64 k, i64 k_r);

// A block size that somebody has set stays.
inline void choose(i64& block, i64 size) {
    if (block == 0)
        block = size;
}

} // namespace vorn::narrow
