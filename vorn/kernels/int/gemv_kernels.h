// The kernels of the 8-bit matrix-vector product. With s the dot product of the k bytes at
// matrix + i * ld and those of x, wrapped to 32 bits, y[i] becomes alpha * s + beta * y[i] for each
// i below `count`.
//
// beta is 0 or 1; with 0, y isn't read. With alpha 1 the sum wraps. With any other it is formed in
// double precision with one rounding and goes through `round_store`.
//
// All but the "vnni" kernels clamp the sum of products 2p and 2p + 1 to 16 bits; those of code
// path 5 leave the last k mod 4 products as they are. Nothing behind a row or x is read, and
// nothing needs alignment.
#pragma once

#include "kernels/index.h"

namespace vorn {

template <class Matrix, class Vector>
using DotKernel = void(i64 count, i64 k, const Matrix* matrix, i64 ld, const Vector* x,
                       std::int32_t* y, float alpha, float beta);

using DotKernelA = DotKernel<std::int8_t, std::uint8_t>; // the matrix is A: a column of C
using DotKernelB = DotKernel<std::uint8_t, std::int8_t>; // the matrix is B: a row of C

} // namespace vorn

vorn::DotKernelA vorn_blas_avx512_gemv_s8u8s32_kernel_vnni_a,
    vorn_blas_avx512_gemv_s8u8s32_kernel_bw_a, vorn_blas_avx2_gemv_s8u8s32_kernel_a,
    vorn_blas_avx_gemv_s8u8s32_kernel_a, vorn_blas_sse42_gemv_s8u8s32_kernel_a;

vorn::DotKernelB vorn_blas_avx512_gemv_s8u8s32_kernel_vnni_b,
    vorn_blas_avx512_gemv_s8u8s32_kernel_bw_b, vorn_blas_avx2_gemv_s8u8s32_kernel_b,
    vorn_blas_avx_gemv_s8u8s32_kernel_b, vorn_blas_sse42_gemv_s8u8s32_kernel_b;

// Stores the value as kernels/round.h rounds it. It runs on any x86-64 processor.
void vorn_blas_avx512_gemv_s8u8s32_round_store(std::int32_t* destination, double value);
