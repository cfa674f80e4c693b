// The integer kernels of code path 7, without dot products.
#include "kernels/int/dots.h"
#include "kernels/int/kernel.h"

using namespace vorn;

using Bytes = DenseForm<BytePairs<Zmm>, bytes_48x8>;
using Words = DenseForm<WordPairs<Zmm>, words_48x8>;
using Dots = DotForm<BytePairs<Zmm>, 16>;

VORN_INT_KERNELS(Bytes, vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0,
                 vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0_rowadd,
                 vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0_coladd,
                 vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0_rowcoladd,
                 vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1,
                 vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1_rowadd,
                 vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1_coladd,
                 vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1_rowcoladd)

VORN_INT_KERNELS(Words, vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0,
                 vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0_rowadd,
                 vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0_coladd,
                 vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0_rowcoladd,
                 vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1,
                 vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1_rowadd,
                 vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1_coladd,
                 vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1_rowcoladd)

VORN_DOT_KERNELS(Dots, vorn_blas_avx512_gemv_s8u8s32_kernel_bw_a,
                 vorn_blas_avx512_gemv_s8u8s32_kernel_bw_b)
