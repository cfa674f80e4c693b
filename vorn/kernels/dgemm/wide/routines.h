// The arithmetic of the double-precision product on code paths 7 (avx512), 6 (avx512_zep) and
// 5 (avx2). Matrices are stored by columns and need no alignment. No routine checks an argument,
// keeps a state or touches an element outside its operands.
#pragma once

#include "kernels/dgemm/signatures.h"

namespace vorn {

// Packs scalar * X into a dense panel of depth * lines doubles (see cut.h), in strips of the
// register block: the lines are the rows of op(A) or the columns of op(B). The scalars 1 and -1
// change no bit but the sign. The last argument isn't read.
using PanelCopy = void(const i64* depth, const i64* lines, const double* x, const i64* ld,
                       const double* scalar, double* panel, const i64* panel_ld);

// C := A * B (b0) or C + A * B (b1) for two panels. Alpha isn't read.
using PackedKernel = void(const i64* m, const i64* n, const i64* k, const double* alpha,
                          const double* a, const double* b, double* c, i64 ldc);

// C := alpha * op(A) * op(B) + beta * C without panels. Beta is 0 (b0) or 1 (b1), or it is read
// (bx). The stack needs room for up to 192 bytes for each step of k.
using UnpackedKernel = void(i64 m, i64 n, i64 k, const double* alpha, const double* a, i64 lda,
                            const double* b, i64 ldb, const double* beta, double* c, i64 ldc);

// 16 entries each for b0, b1 and bx. Among these, A's letter T counts 4 and its C 12, B's letter T
// counts 1 and its C 3. The other entries are null.
using UnpackedKernels = UnpackedKernel* const[48];

// Products of one shape, for m and k of at least 1. A routine without b0 or bx in its name chooses
// between these by beta; b0 reads neither beta nor C.
//
//     tn_dot   A' * B for at least 2 columns; its kernels take 2 or 3
//     nn_n2    A * B for 2 columns
//     nn_m6k6  A * B for an A of 6 x 6; it reads neither the letters nor m and k
using SkinnyProduct = void(const i64* m, const i64* n, const i64* k, const double* alpha,
                           const double* a, const i64* lda, const double* b, const i64* ldb,
                           const double* beta, double* c, const i64* ldc);
using TnDotKernel = void(const i64* m, const std::int32_t* cols, const i64* k, const double* alpha,
                         const double* a, const i64* lda, const double* b, const i64* ldb,
                         const double* beta, double* c, const i64* ldc);
using TwoColumnKernel = void(const i64* m, const i64* k, const double* alpha, const double* a,
                             const i64* lda, const double* b, const i64* ldb, const double* beta,
                             double* c, const i64* ldc);

} // namespace vorn

// The small product is right for every size. It takes every letter but N as T, and multiplies by an
// alpha of 0 like by any other.
vorn::Dgemm vorn_blas_avx512_dgemm_small, vorn_blas_avx512_zep_dgemm_small,
    vorn_blas_avx2_dgemm_small;
vorn::DgemmScale vorn_blas_avx512_dgemm_scale_c, vorn_blas_avx512_zep_dgemm_scale_c,
    vorn_blas_avx2_dgemm_scale_c;

// Code path 7.
vorn::PanelCopy vorn_blas_avx512_dgemm_copyan, vorn_blas_avx512_dgemm_copyat,
    vorn_blas_avx512_dgemm_copybn, vorn_blas_avx512_dgemm_copybt;
vorn::PackedKernel vorn_blas_avx512_dgemm_kernel_24x8_b0, vorn_blas_avx512_dgemm_kernel_24x8_b1;
vorn::UnpackedKernel vorn_blas_avx512_dgemm_kernel_nn_24x8_b0,
    vorn_blas_avx512_dgemm_kernel_nt_24x8_b0, vorn_blas_avx512_dgemm_kernel_tn_24x8_b0,
    vorn_blas_avx512_dgemm_kernel_tt_24x8_b0, vorn_blas_avx512_dgemm_kernel_nn_24x8_b1,
    vorn_blas_avx512_dgemm_kernel_nt_24x8_b1, vorn_blas_avx512_dgemm_kernel_tn_24x8_b1,
    vorn_blas_avx512_dgemm_kernel_tt_24x8_b1, vorn_blas_avx512_dgemm_kernel_nn_24x8_bx,
    vorn_blas_avx512_dgemm_kernel_nt_24x8_bx, vorn_blas_avx512_dgemm_kernel_tn_24x8_bx,
    vorn_blas_avx512_dgemm_kernel_tt_24x8_bx;
extern vorn::UnpackedKernels vorn_blas_avx512_dgemm_unpacked_kernels;
vorn::SkinnyProduct vorn_blas_avx512_dgemm_tn_dot, vorn_blas_avx512_dgemm_nn_n2;
vorn::TnDotKernel vorn_blas_avx512_dgemm_tn_dot_b0, vorn_blas_avx512_dgemm_tn_dot_bx;
vorn::TwoColumnKernel vorn_blas_avx512_dgemm_nn_n2_b0, vorn_blas_avx512_dgemm_nn_n2_bx;

// Code path 6.
vorn::PanelCopy vorn_blas_avx512_zep_dgemm_copyan, vorn_blas_avx512_zep_dgemm_copyat,
    vorn_blas_avx512_zep_dgemm_copybn, vorn_blas_avx512_zep_dgemm_copybt;
vorn::PackedKernel vorn_blas_avx512_zep_dgemm_kernel_8x28_b0,
    vorn_blas_avx512_zep_dgemm_kernel_8x28_b1;
vorn::UnpackedKernel vorn_blas_avx512_zep_dgemm_kernel_nn_24x8_b0,
    vorn_blas_avx512_zep_dgemm_kernel_nt_24x8_b0, vorn_blas_avx512_zep_dgemm_kernel_tn_24x8_b0,
    vorn_blas_avx512_zep_dgemm_kernel_tt_24x8_b0, vorn_blas_avx512_zep_dgemm_kernel_nn_24x8_b1,
    vorn_blas_avx512_zep_dgemm_kernel_nt_24x8_b1, vorn_blas_avx512_zep_dgemm_kernel_tn_24x8_b1,
    vorn_blas_avx512_zep_dgemm_kernel_tt_24x8_b1, vorn_blas_avx512_zep_dgemm_kernel_nn_24x8_bx,
    vorn_blas_avx512_zep_dgemm_kernel_nt_24x8_bx, vorn_blas_avx512_zep_dgemm_kernel_tn_24x8_bx,
    vorn_blas_avx512_zep_dgemm_kernel_tt_24x8_bx;
extern vorn::UnpackedKernels vorn_blas_avx512_zep_dgemm_unpacked_kernels;
vorn::SkinnyProduct vorn_blas_avx512_zep_dgemm_tn_dot, vorn_blas_avx512_zep_dgemm_nn_n2;
vorn::TnDotKernel vorn_blas_avx512_zep_dgemm_tn_dot_b0, vorn_blas_avx512_zep_dgemm_tn_dot_bx;
vorn::TwoColumnKernel vorn_blas_avx512_zep_dgemm_nn_n2_b0, vorn_blas_avx512_zep_dgemm_nn_n2_bx;

// Code path 5.
vorn::PanelCopy vorn_blas_avx2_dgemm_copyan, vorn_blas_avx2_dgemm_copyat,
    vorn_blas_avx2_dgemm_copybn, vorn_blas_avx2_dgemm_copybt;
vorn::PackedKernel vorn_blas_avx2_dgemm_kernel_12x4_b0, vorn_blas_avx2_dgemm_kernel_12x4_b1,
    vorn_blas_avx2_dgemm_kernel_12x4_b0_strict, vorn_blas_avx2_dgemm_kernel_12x4_b1_strict;
vorn::UnpackedKernel vorn_blas_avx2_dgemm_kernel_nn_8x6_b0, vorn_blas_avx2_dgemm_kernel_nt_8x6_b0,
    vorn_blas_avx2_dgemm_kernel_tn_8x6_b0, vorn_blas_avx2_dgemm_kernel_tt_8x6_b0,
    vorn_blas_avx2_dgemm_kernel_nn_8x6_b1, vorn_blas_avx2_dgemm_kernel_nt_8x6_b1,
    vorn_blas_avx2_dgemm_kernel_tn_8x6_b1, vorn_blas_avx2_dgemm_kernel_tt_8x6_b1,
    vorn_blas_avx2_dgemm_kernel_nn_8x6_bx, vorn_blas_avx2_dgemm_kernel_nt_8x6_bx,
    vorn_blas_avx2_dgemm_kernel_tn_8x6_bx, vorn_blas_avx2_dgemm_kernel_tt_8x6_bx;
extern vorn::UnpackedKernels vorn_blas_avx2_dgemm_unpacked_kernels;
vorn::Dgemm vorn_blas_avx2_dgemm_nn_m6k6_b0, vorn_blas_avx2_dgemm_nn_m6k6_bx;
