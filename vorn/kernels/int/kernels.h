// The kernels of the integer products. One call computes a block of C, m x n and stored by columns,
// from the panels of kernels/int/packers.h:
//
//     _b0   C = A * B       _rowadd      ... + row[i]
//     _b1   C += A * B      _coladd      ... + col[j]
//                           _rowcoladd   ... + row[i] + col[j]
//
// Sums wrap in 32 bits. A kernel reads no vector that its name doesn't list, nothing behind a
// panel, and never `scale`; a _b0 doesn't read C. Nothing needs alignment. The caller makes sure
// that the processor has the kernel's instructions. Calls on different blocks of C may run at the
// same time.
#pragma once

#include "kernels/index.h"

template <class A, class B>
using vorn_int_kernel_args = void(const vorn::i64* m, const vorn::i64* n, const vorn::i64* k,
                                  const float* scale, const A* a, const B* b, std::int32_t* c,
                                  vorn::i64 ldc, const std::int32_t* row, const std::int32_t* col);

namespace vorn {

using ByteKernel = vorn_int_kernel_args<std::int8_t, std::uint8_t>;
using WordKernel = vorn_int_kernel_args<std::int16_t, std::int16_t>;

// The bits of a kernel's index in its set.
constexpr int takes_row = 1, takes_col = 2, adds_to_c = 4;

// The eight kernels of one form: _b0, _b0_rowadd, _b0_coladd, _b0_rowcoladd, then the same of _b1.
template <class Kernel>
struct KernelSet {
    Kernel* members[8];

    constexpr Kernel* choose(bool add, bool row, bool col) const {
        return members[add * adds_to_c + row * takes_row + col * takes_col];
    }
};

} // namespace vorn

// On dense panels; k counts values and may be 0. The 8-bit forms without "vnni" in their name clamp
// the sum of products 2p and 2p + 1 to 16 bits.

vorn::ByteKernel vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b0,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b0_rowadd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b0_coladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b0_rowcoladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b1,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b1_rowadd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b1_coladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b1_rowcoladd;

vorn::WordKernel vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b0,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b0_rowadd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b0_coladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b0_rowcoladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b1,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b1_rowadd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b1_coladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b1_rowcoladd;

vorn::ByteKernel vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0_rowadd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0_coladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0_rowcoladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1_rowadd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1_coladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1_rowcoladd;

vorn::WordKernel vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0_rowadd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0_coladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0_rowcoladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1_rowadd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1_coladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1_rowcoladd;

vorn::ByteKernel vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0_rowadd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0_coladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0_rowcoladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1_rowadd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1_coladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1_rowcoladd;

vorn::WordKernel vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0_rowadd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0_coladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0_rowcoladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1_rowadd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1_coladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1_rowcoladd;

vorn::ByteKernel vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0_rowadd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0_coladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0_rowcoladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1_rowadd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1_coladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1_rowcoladd;

vorn::WordKernel vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0_rowadd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0_coladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0_rowcoladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1_rowadd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1_coladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1_rowcoladd;

vorn::ByteKernel vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b0,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b0_rowadd,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b0_coladd,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b0_rowcoladd,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b1,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b1_rowadd,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b1_coladd,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b1_rowcoladd;

vorn::WordKernel vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b0,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b0_rowadd,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b0_coladd,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b0_rowcoladd,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b1,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b1_rowadd,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b1_coladd,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b1_rowcoladd;

vorn::ByteKernel vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0_rowadd,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0_coladd,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0_rowcoladd,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1_rowadd,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1_coladd,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1_rowcoladd;

vorn::WordKernel vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0_rowadd,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0_coladd,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0_rowcoladd,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1_rowadd,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1_coladd,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1_rowcoladd;

// Code path 6, for both widths. k counts pairs of values; with 0 nothing is written. The products
// are added with saturation, and the vectors enter before the last four pairs.
vorn::WordKernel vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0_rowadd,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0_coladd,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0_rowcoladd,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1_rowadd,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1_coladd,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1_rowcoladd;

// On tile panels. They take no vectors, and with k = 0 nothing is written. The process must hold
// the permission to use tiles.
vorn::ByteKernel vorn_blas_avx512_gemm_s8u8s32_kernel_amx_32x32_b0,
    vorn_blas_avx512_gemm_s8u8s32_kernel_amx_32x32_b1;

namespace vorn {

constexpr KernelSet<ByteKernel> kernels_8_vnni_48x8{
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b0,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b0_rowadd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b0_coladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b0_rowcoladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b1,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b1_rowadd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b1_coladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_vnni_48x8_b1_rowcoladd};

constexpr KernelSet<WordKernel> kernels_16_vnni_48x8{
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b0,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b0_rowadd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b0_coladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b0_rowcoladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b1,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b1_rowadd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b1_coladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_vnni_48x8_b1_rowcoladd};

constexpr KernelSet<ByteKernel> kernels_8_bw_48x8{
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0_rowadd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0_coladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b0_rowcoladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1_rowadd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1_coladd,
    vorn_blas_avx512_gemm_s8u8s32_kernel_bw_48x8_b1_rowcoladd};

constexpr KernelSet<WordKernel> kernels_16_bw_48x8{
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0_rowadd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0_coladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b0_rowcoladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1_rowadd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1_coladd,
    vorn_blas_avx512_gemm_s16s16s32_kernel_bw_48x8_b1_rowcoladd};

constexpr KernelSet<ByteKernel> kernels_8_avxvnni_24x4{
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0_rowadd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0_coladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b0_rowcoladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1_rowadd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1_coladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avxvnni_24x4_b1_rowcoladd};

constexpr KernelSet<WordKernel> kernels_16_avxvnni_24x4{
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0_rowadd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0_coladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b0_rowcoladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1_rowadd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1_coladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avxvnni_24x4_b1_rowcoladd};

constexpr KernelSet<ByteKernel> kernels_8_avx2_16x4{
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0_rowadd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0_coladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b0_rowcoladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1_rowadd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1_coladd,
    vorn_blas_avx2_gemm_s8u8s32_kernel_avx2_16x4_b1_rowcoladd};

constexpr KernelSet<WordKernel> kernels_16_avx2_16x4{
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0_rowadd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0_coladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b0_rowcoladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1_rowadd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1_coladd,
    vorn_blas_avx2_gemm_s16s16s32_kernel_avx2_16x4_b1_rowcoladd};

constexpr KernelSet<ByteKernel> kernels_8_avx_16x2{
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b0,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b0_rowadd,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b0_coladd,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b0_rowcoladd,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b1,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b1_rowadd,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b1_coladd,
    vorn_blas_avx_gemm_s8u8s32_kernel_avx_16x2_b1_rowcoladd};

constexpr KernelSet<WordKernel> kernels_16_avx_16x2{
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b0,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b0_rowadd,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b0_coladd,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b0_rowcoladd,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b1,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b1_rowadd,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b1_coladd,
    vorn_blas_avx_gemm_s16s16s32_kernel_avx_16x2_b1_rowcoladd};

constexpr KernelSet<ByteKernel> kernels_8_sse_16x2{
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0_rowadd,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0_coladd,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b0_rowcoladd,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1_rowadd,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1_coladd,
    vorn_blas_sse42_gemm_s8u8s32_kernel_sse_16x2_b1_rowcoladd};

constexpr KernelSet<WordKernel> kernels_16_sse_16x2{
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0_rowadd,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0_coladd,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b0_rowcoladd,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1_rowadd,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1_coladd,
    vorn_blas_sse42_gemm_s16s16s32_kernel_sse_16x2_b1_rowcoladd};

constexpr KernelSet<WordKernel> kernels_4vnniw_16x28{
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0_rowadd,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0_coladd,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0_rowcoladd,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1_rowadd,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1_coladd,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1_rowcoladd};

} // namespace vorn
