// The integer kernels of code path 5, without dot products.
#include "kernels/int/dots.h"
#include "kernels/int/kernel.h"

using namespace vorn;

using Bytes = DenseForm<BytePairs<Ymm>, bytes_16x4>;
using Words = DenseForm<WordPairs<Ymm>, words_16x4>;
using Dots = DotForm<BytePairs<Ymm>, 8, 4>;

VORN_INT_KERNELS(Bytes, vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0_rowadd,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0_coladd,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0_rowcoladd,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1_rowadd,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1_coladd,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1_rowcoladd)

VORN_INT_KERNELS(Words, vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0_rowadd,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0_coladd,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0_rowcoladd,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1_rowadd,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1_coladd,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1_rowcoladd)

VORN_DOT_KERNELS(Dots, vorn_blas_avx2_gemv_s8u8s32_kernel_a, vorn_blas_avx2_gemv_s8u8s32_kernel_b)
