// What each code path offers to the dispatchers of the integer products. Where a path has no 16-bit
// routine here, its 8-bit one serves both widths.
#pragma once

#include "level3/int/records.h"

namespace vorn {

// A whole product on the calling thread. The arguments are not checked; the last three have no
// effect.
template <class Types>
using Xgemm = void(VORN_PRODUCT_PARAMETERS(Types), int, int, int);
template <class Types>
using Gemm = void(VORN_PRODUCT_PARAMETERS(Types));

// y[i * incy] := alpha * (line i of `a`) . x + beta * y[i * incy] for m lines of n bytes that lie
// lda apart; x is contiguous. With shape 0 the matrix is signed and x unsigned, otherwise the other
// way round. The letters, the offsets and incx are not read.
using Xgemv = void(const char* trans, const char* offsetc, const i64* m, const i64* n,
                   const float* alpha, const void* a, const i64* lda, const std::int8_t* ao,
                   const void* x, const i64* incx, const std::int8_t* xo, const float* beta,
                   std::int32_t* y, const i64* incy, const std::int32_t* co, i64 shape);

enum : int { through_doubles = 1, native_kernels = 2 };
using KernelKind = int();

// Makes the finished blocking record for a plan's work mode; the result is that of its `finish`.
using SetBlocking = std::int32_t(const Plan& plan, Blocking& blocking);

// `blocking` may be the descriptor's own.
using InitKernelDesc = void(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                            const Blocking& blocking, IntDesc& desc);

// Chooses the block sizes for a finished blocking record. It allocates nothing.
using InitCopy = void(const Matrix& a, const Matrix& b, const Blocking& blocking, Work& work);

} // namespace vorn

vorn::Xgemm<vorn::S8U8> vorn_blas_avx512_xgemm_s8u8s32, vorn_blas_avx512_zep_xgemm_s8u8s32,
    vorn_blas_avx2_xgemm_s8u8s32, vorn_blas_avx_xgemm_s8u8s32, vorn_blas_sse42_xgemm_s8u8s32,
    vorn_blas_ssse3_xgemm_s8u8s32, vorn_blas_generic_xgemm_s8u8s32, vorn_blas_repro_xgemm_s8u8s32;
vorn::Xgemm<vorn::S16S16> vorn_blas_avx512_xgemm_s16s16s32, vorn_blas_avx512_zep_xgemm_s16s16s32,
    vorn_blas_avx2_xgemm_s16s16s32, vorn_blas_avx_xgemm_s16s16s32, vorn_blas_sse42_xgemm_s16s16s32,
    vorn_blas_ssse3_xgemm_s16s16s32, vorn_blas_generic_xgemm_s16s16s32,
    vorn_blas_repro_xgemm_s16s16s32;

// What path 6 runs where the processor has 4VNNIW.
vorn::Gemm<vorn::S8U8> vorn_blas_avx512_zep_gemm_s8u8s32_4vnniw;
vorn::Gemm<vorn::S16S16> vorn_blas_avx512_zep_gemm_s16s16s32_4vnniw;

vorn::KernelKind vorn_blas_avx512_gemm_s8u8s32_kernel_kind,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_kind, vorn_blas_avx2_gemm_s8u8s32_kernel_kind,
    vorn_blas_avx_gemm_s8u8s32_kernel_kind, vorn_blas_sse42_gemm_s8u8s32_kernel_kind,
    vorn_blas_ssse3_gemm_s8u8s32_kernel_kind, vorn_blas_generic_gemm_s8u8s32_kernel_kind,
    vorn_blas_repro_gemm_s8u8s32_kernel_kind;

// Empty on path 6, and on the paths without native kernels.
vorn::Xgemv vorn_blas_avx512_xgemv_s8u8s32, vorn_blas_avx512_zep_xgemv_s8u8s32,
    vorn_blas_avx2_xgemv_s8u8s32, vorn_blas_avx_xgemv_s8u8s32, vorn_blas_sse42_xgemv_s8u8s32,
    vorn_blas_ssse3_xgemv_s8u8s32, vorn_blas_generic_xgemv_s8u8s32, vorn_blas_repro_xgemv_s8u8s32;

// All that follow are empty on the paths without native kernels.
vorn::SetBlocking vorn_blas_avx512_gemm_s8u8s32_set_blocking,
    vorn_blas_avx512_zep_gemm_s8u8s32_set_blocking, vorn_blas_avx2_gemm_s8u8s32_set_blocking,
    vorn_blas_avx_gemm_s8u8s32_set_blocking, vorn_blas_sse42_gemm_s8u8s32_set_blocking,
    vorn_blas_ssse3_gemm_s8u8s32_set_blocking, vorn_blas_generic_gemm_s8u8s32_set_blocking,
    vorn_blas_repro_gemm_s8u8s32_set_blocking;
vorn::SetBlocking vorn_blas_avx512_gemm_s16s16s32_set_blocking,
    vorn_blas_avx512_zep_gemm_s16s16s32_set_blocking;

vorn::InitKernelDesc vorn_blas_avx512_gemm_s8u8s32_init_kernel_desc,
    vorn_blas_avx512_zep_gemm_s8u8s32_init_kernel_desc,
    vorn_blas_avx2_gemm_s8u8s32_init_kernel_desc, vorn_blas_avx_gemm_s8u8s32_init_kernel_desc,
    vorn_blas_sse42_gemm_s8u8s32_init_kernel_desc, vorn_blas_ssse3_gemm_s8u8s32_init_kernel_desc,
    vorn_blas_generic_gemm_s8u8s32_init_kernel_desc, vorn_blas_repro_gemm_s8u8s32_init_kernel_desc;
vorn::InitKernelDesc vorn_blas_avx512_gemm_s16s16s32_init_kernel_desc,
    vorn_blas_avx512_zep_gemm_s16s16s32_init_kernel_desc,
    vorn_blas_avx2_gemm_s16s16s32_init_kernel_desc, vorn_blas_avx_gemm_s16s16s32_init_kernel_desc,
    vorn_blas_sse42_gemm_s16s16s32_init_kernel_desc;

vorn::InitCopy vorn_blas_avx512_gemm_s8u8s32_init_copy, vorn_blas_avx512_zep_gemm_s8u8s32_init_copy,
    vorn_blas_avx2_gemm_s8u8s32_init_copy, vorn_blas_avx_gemm_s8u8s32_init_copy,
    vorn_blas_sse42_gemm_s8u8s32_init_copy, vorn_blas_ssse3_gemm_s8u8s32_init_copy,
    vorn_blas_generic_gemm_s8u8s32_init_copy, vorn_blas_repro_gemm_s8u8s32_init_copy;
// That of path 4 serves path 3 too.
vorn::InitCopy vorn_blas_avx512_gemm_s16s16s32_init_copy,
    vorn_blas_avx512_zep_gemm_s16s16s32_init_copy, vorn_blas_avx2_gemm_s16s16s32_init_copy,
    vorn_blas_avx_gemm_s16s16s32_init_copy;

// Two fillers for a table of routines; no dispatcher has them. The first gives 1.
int vorn_blas_gemm_s8u8s32_one();
void vorn_blas_gemm_s8u8s32_empty();
