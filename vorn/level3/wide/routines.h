// The framework of the double-precision operations on code paths 7 (avx512), 6 (avx512_zep) and
// 5 (avx2). An operation fills a descriptor and calls its driver:
//
//     Desc desc;
//     vorn_blas_avx2_dgemm_init_blocking(desc.blocking); // the caller may then choose its modes
//     vorn_blas_avx2_l3_init_desc(params, a, b, &c, desc.blocking, desc);
//     desc.driver(params, a, b, &c, nullptr, desc);
//
// All runs on the calling thread and keeps no state; no argument is checked.
#pragma once

#include "level3/wide/records.h"

namespace vorn::wide {

using InitBlocking = void(Blocking& blocking);
using FinishBlocking = std::int32_t(Blocking* blocking);
using InitDesc = void(const Params& params, const Matrix& a, const Matrix& b, const Matrix* c,
                      const Blocking& blocking, Desc& desc);

// For the product of `a` and `b`. A solve's side is 0 if its triangle is `a`; its routine gives the
// depth of the panels.
using MakePlan = void(const Matrix& a, const Matrix& b, const Blocking& blocking, Plan& plan);
using MakeSolvePlan = i64(std::int32_t side, const Matrix& a, const Matrix& b,
                          const Blocking& blocking, Plan& plan);

} // namespace vorn::wide

// Code path 7.
vorn::wide::InitBlocking vorn_blas_avx512_dgemm_init_blocking;
vorn::wide::FinishBlocking vorn_blas_avx512_dgemm_blocking_finish;
vorn::wide::InitDesc vorn_blas_avx512_l3_init_desc;
vorn::wide::MakePlan vorn_blas_avx512_l3_block_plan;
vorn::wide::MakeSolvePlan vorn_blas_avx512_l3_block_plan_trsm;
vorn::wide::Plan::Allocate vorn_blas_avx512_l3_buffer_alloc, vorn_blas_avx512_l3_buffer_alloc_sized;
vorn::wide::Plan::Size vorn_blas_avx512_l3_buffer_size;
vorn::wide::Plan::Attach vorn_blas_avx512_l3_buffer_attach;
vorn::wide::Plan::Release vorn_blas_avx512_l3_buffer_release;
vorn::wide::ScaleC vorn_blas_avx512_l3_scale_c;
vorn::wide::CopyBlock vorn_blas_avx512_dgemm_bind_copyan, vorn_blas_avx512_dgemm_bind_copyat,
    vorn_blas_avx512_dgemm_bind_copybn, vorn_blas_avx512_dgemm_bind_copybt;
vorn::wide::KernelCall vorn_blas_avx512_dgemm_kernel_call;
vorn::wide::Compute vorn_blas_avx512_dgemm_compute, vorn_blas_avx512_dgemm_compute_prepacked,
    vorn_blas_avx512_dgemm_unpacked;
vorn::wide::ComputeSmall vorn_blas_avx512_l3_small;

// Code path 6.
vorn::wide::InitBlocking vorn_blas_avx512_zep_dgemm_init_blocking;
vorn::wide::FinishBlocking vorn_blas_avx512_zep_dgemm_blocking_finish;
vorn::wide::InitDesc vorn_blas_avx512_zep_l3_init_desc;
vorn::wide::MakePlan vorn_blas_avx512_zep_l3_block_plan;
vorn::wide::MakeSolvePlan vorn_blas_avx512_zep_l3_block_plan_trsm;
vorn::wide::Plan::Allocate vorn_blas_avx512_zep_l3_buffer_alloc,
    vorn_blas_avx512_zep_l3_buffer_alloc_sized;
vorn::wide::Plan::Size vorn_blas_avx512_zep_l3_buffer_size;
vorn::wide::Plan::Attach vorn_blas_avx512_zep_l3_buffer_attach;
vorn::wide::Plan::Release vorn_blas_avx512_zep_l3_buffer_release;
vorn::wide::ScaleC vorn_blas_avx512_zep_l3_scale_c;
vorn::wide::CopyBlock vorn_blas_avx512_zep_dgemm_bind_copyan,
    vorn_blas_avx512_zep_dgemm_bind_copyat, vorn_blas_avx512_zep_dgemm_bind_copybn,
    vorn_blas_avx512_zep_dgemm_bind_copybt;
vorn::wide::KernelCall vorn_blas_avx512_zep_dgemm_kernel_call;
vorn::wide::Compute vorn_blas_avx512_zep_dgemm_compute,
    vorn_blas_avx512_zep_dgemm_compute_prepacked, vorn_blas_avx512_zep_dgemm_unpacked;
vorn::wide::ComputeSmall vorn_blas_avx512_zep_l3_small;

// Code path 5.
vorn::wide::InitBlocking vorn_blas_avx2_dgemm_init_blocking;
vorn::wide::FinishBlocking vorn_blas_avx2_dgemm_blocking_finish;
vorn::wide::InitDesc vorn_blas_avx2_l3_init_desc;
vorn::wide::MakePlan vorn_blas_avx2_l3_init_workspace;
vorn::wide::MakeSolvePlan vorn_blas_avx2_l3_init_workspace_trsm;
vorn::wide::Plan::Allocate vorn_blas_avx2_l3_buffer_alloc, vorn_blas_avx2_l3_workspace_alloc_placed;
vorn::wide::Plan::Size vorn_blas_avx2_l3_buffer_size;
vorn::wide::Plan::Attach vorn_blas_avx2_l3_buffer_attach;
vorn::wide::Plan::Release vorn_blas_avx2_l3_workspace_free;
vorn::wide::ScaleC vorn_blas_avx2_l3_scale_c_callback;
vorn::wide::CopyBlock vorn_blas_avx2_dgemm_bind_copyan, vorn_blas_avx2_dgemm_bind_copyat,
    vorn_blas_avx2_dgemm_bind_copybn, vorn_blas_avx2_dgemm_bind_copybt;
vorn::wide::KernelCall vorn_blas_avx2_dgemm_kernel_cb, vorn_blas_avx2_dgemm_kernel_cb_strict;
vorn::wide::Compute vorn_blas_avx2_dgemm_kernel_callback,
    vorn_blas_avx2_dgemm_kernel_callback_prepacked, vorn_blas_avx2_dgemm_unpacked;
vorn::wide::ComputeSmall vorn_blas_avx2_l3_small;
