// The integer kernels of code path 5, with dot products.
#include "kernels/int/kernel.h"

using namespace vorn;

using Bytes = DenseForm<ByteDots<Ymm>, any_24x4>;
using Words = DenseForm<WordDots<Ymm>, any_24x4>;

VORN_INT_KERNELS(Bytes, vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0_rowadd,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0_coladd,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0_rowcoladd,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1_rowadd,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1_coladd,
                 vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1_rowcoladd)

VORN_INT_KERNELS(Words, vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0_rowadd,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0_coladd,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0_rowcoladd,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1_rowadd,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1_coladd,
                 vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1_rowcoladd)
