// The routines of level3/int/paths.h, on this processor's code path. Each dispatcher chooses at its
// first call and keeps that choice.
#pragma once

#include "level3/int/paths.h"

vorn::Xgemm<vorn::S8U8> vorn_blas_xgemm_s8u8s32;
vorn::Xgemm<vorn::S16S16> vorn_blas_xgemm_s16s16s32;
vorn::Xgemv vorn_blas_xgemv_s8u8s32;

vorn::KernelKind vorn_blas_gemm_s8u8s32_kernel_kind, vorn_blas_gemm_s16s16s32_kernel_kind;
vorn::SetBlocking vorn_blas_gemm_s8u8s32_set_blocking, vorn_blas_gemm_s16s16s32_set_blocking;
vorn::InitKernelDesc vorn_blas_gemm_s8u8s32_init_kernel_desc,
    vorn_blas_gemm_s16s16s32_init_kernel_desc;
vorn::InitCopy vorn_blas_gemm_s8u8s32_init_copy, vorn_blas_gemm_s16s16s32_init_copy;
