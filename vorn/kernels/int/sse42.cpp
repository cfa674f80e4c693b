// The integer kernels of code path 3.
#include "kernels/int/dots.h"
#include "kernels/int/kernel.h"

using namespace vorn;

using Bytes = DenseForm<BytePairs<Xmm>, any_16x2>;
using Words = DenseForm<WordPairs<Xmm>, any_16x2>;
using Dots = DotForm<BytePairs<Xmm>, 8>;

VORN_INT_KERNELS(Bytes, vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0,
                 vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0_rowadd,
                 vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0_coladd,
                 vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0_rowcoladd,
                 vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1,
                 vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1_rowadd,
                 vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1_coladd,
                 vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1_rowcoladd)

VORN_INT_KERNELS(Words, vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0,
                 vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0_rowadd,
                 vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0_coladd,
                 vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0_rowcoladd,
                 vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1,
                 vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1_rowadd,
                 vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1_coladd,
                 vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1_rowcoladd)

VORN_DOT_KERNELS(Dots, vorn_blas_sse42_gemv_s8u8s32_kernel_a, vorn_blas_sse42_gemv_s8u8s32_kernel_b)
