// The copies and kernels of the packed products on code paths 4 to 0. They check no argument and
// allocate nothing. Every letter but N and n transposes.
//
// A copy of A takes (rows, depth) and multiplies by alpha; a copy of B takes (depth, columns) and
// doesn't read its alpha. `_copyan` and `_copybn` read a source that isn't transposed. A kernel
// multiplies the panels of its own family: `_b0` overwrites C without reading it, all others add.
//
//                 strips of A   strips of B                   depth filled to   strips lie
//     avx         8, 4, 2, 1    4, 2, 1                       1                 back to back
//     sse42       2, filled     8, 4, the rest filled to even 4                 at the stride
//     ssse3       4, filled     4, the rest                   4                 at the stride
//     _sse41      4, filled     4, the rest filled to even    4                 at the stride
//     generic     2, no rest    12, 8, 4, no rest             4                 back to back
//     _bdz        12, no rest   4, no rest                    2                 back to back
//     _fam10h     4, filled     4, the rest                   4                 at the stride
//
// All filling is +0.0, and what lies between two strips stays as it is.
#pragma once

#include "kernels/index.h"

namespace vorn::narrow {

using PanelCopy = void(const i64* rows, const i64* cols, const double* x, const i64* ld,
                       double* panel, const i64* stride, const double* alpha);
using DenseCopy = void(const i64* rows, const i64* cols, const double* x, const i64* ld,
                       double* panel, const double* alpha);
using UnscaledCopy = void(const i64* rows, const i64* cols, const double* x, const i64* ld,
                          double* panel);

// A block as real panels, or planes, of one layout. A complex number is two doubles. `ld` counts
// doubles, so it is even for a complex source; every letter but N and T conjugates. Both give 1 for
// a format that they don't serve, and then write nothing.
using PlaneCopyOfA = std::int32_t(std::int32_t format, const char* trans, const void*, const void*,
                                  const void*, const i64* rows, const i64* depth, const double* x,
                                  const i64* ld, double* const* planes, const i64* stride);
using PlaneCopyOfB = std::int32_t(std::int32_t format, const char* trans, const void*, const void*,
                                  const void*, const i64* depth, const i64* cols, const double* x,
                                  const i64* ld, double* const* planes, const i64* stride,
                                  const double* alpha);

// Both operands are complex: real parts, imaginary parts and their sums, without alpha.
constexpr std::int32_t THREE_PLANES = 256;
// A is real and gives one plane; B is complex and gives the two of alpha * B.
constexpr std::int32_t REAL_BY_COMPLEX = 4096;

// `alpha` isn't read.
using AvxKernel = void(const i64* m, const i64* n, const i64* k, const double* alpha,
                       const double* a, const double* b, double* c, i64 ldc);

// `lda` and `ldb` are the strides. m is a whole number of strips but for `_alt`, and k a multiple
// of 4. The kernels of paths 3 and 2 without `_mode2` take any k, and op(B) where it lies, with its
// leading dimension. `work` holds one strip of B; for `_alt`, and on path 2 without `_sse41`,
// twice that. `transa`, `alpha` and `beta` aren't read.
using SpacedKernel = void(const char* transa, const char* transb, const i64* m, const i64* n,
                          const i64* k, const double* alpha, const double* a, const i64* lda,
                          const double* b, const i64* ldb, const double* beta, double* c,
                          const i64* ldc, double* work);

// k is a multiple of 4, and `work` holds 24 * k doubles. `zero` and `betas` aren't read.
using GenericKernel = void(const i64* m, const i64* n, const i64* k, const double* a,
                           const double* b, const i64* zero, double* c, const i64* ldc,
                           double* work, const double* betas);

struct ZenBlock {
    const double *a, *b;
    double* c;
    i64 m, n, k, ldc; // k without the filling
};

// Its products are fused into C one after another.
using ZenKernel = void(const ZenBlock* block);

} // namespace vorn::narrow

// Path 4. The two plane copies have strips of their own: 4 rows, and 8 or 4 columns, all filled.
vorn::narrow::PanelCopy vorn_blas_avx_dgemm_copyan, vorn_blas_avx_dgemm_copyat,
    vorn_blas_avx_dgemm_copybn, vorn_blas_avx_dgemm_copybt;
vorn::narrow::PlaneCopyOfA vorn_blas_avx_dgemm_pack_a;
vorn::narrow::PlaneCopyOfB vorn_blas_avx_dgemm_pack_b_complex;
vorn::narrow::AvxKernel vorn_blas_avx_dgemm_kernel_b0, vorn_blas_avx_dgemm_kernel_b1,
    vorn_blas_avx_dgemm_kernel_large_b0, vorn_blas_avx_dgemm_kernel_large_b1;

// Path 3.
vorn::narrow::PanelCopy vorn_blas_sse42_dgemm_copyan, vorn_blas_sse42_dgemm_copyat,
    vorn_blas_sse42_dgemm_copybn, vorn_blas_sse42_dgemm_copybt;
vorn::narrow::PlaneCopyOfA vorn_blas_sse42_dgemm_pack_a;
vorn::narrow::PlaneCopyOfB vorn_blas_sse42_dgemm_pack_b_complex;
vorn::narrow::SpacedKernel vorn_blas_sse42_dgemm_kernel_b0, vorn_blas_sse42_dgemm_kernel_b1,
    vorn_blas_sse42_dgemm_kernel_b1_aligned, vorn_blas_sse42_dgemm_kernel_mode2_b0,
    vorn_blas_sse42_dgemm_kernel_mode2_b1, vorn_blas_sse42_dgemm_kernel_mode2_b1_aligned;

// Path 2. `_copy_scaled` is `_copyan` for the whole strips alone. Only these two plane copies serve
// THREE_PLANES.
vorn::narrow::PanelCopy vorn_blas_ssse3_dgemm_copy_scaled, vorn_blas_ssse3_dgemm_copyan,
    vorn_blas_ssse3_dgemm_copyat, vorn_blas_ssse3_dgemm_copybn, vorn_blas_ssse3_dgemm_copybt;
vorn::narrow::PlaneCopyOfA vorn_blas_ssse3_dgemm_copya_planes;
vorn::narrow::PlaneCopyOfB vorn_blas_ssse3_dgemm_copyb_planes;
vorn::narrow::SpacedKernel vorn_blas_ssse3_dgemm_kernel_b0, vorn_blas_ssse3_dgemm_kernel_b1,
    vorn_blas_ssse3_dgemm_kernel_mode2_b0, vorn_blas_ssse3_dgemm_kernel_mode2_b1;

// Path 2 on a processor with SSE4.1.
vorn::narrow::PanelCopy vorn_blas_ssse3_dgemm_copy_scaled_sse41, vorn_blas_ssse3_dgemm_copyan_sse41,
    vorn_blas_ssse3_dgemm_copyat_sse41, vorn_blas_ssse3_dgemm_copybn_sse41,
    vorn_blas_ssse3_dgemm_copybt_sse41;
vorn::narrow::PlaneCopyOfA vorn_blas_ssse3_dgemm_copya_planes_sse41;
vorn::narrow::PlaneCopyOfB vorn_blas_ssse3_dgemm_copyb_planes_sse41;
vorn::narrow::SpacedKernel vorn_blas_ssse3_dgemm_kernel_sse41_b0,
    vorn_blas_ssse3_dgemm_kernel_sse41_b1, vorn_blas_ssse3_dgemm_kernel_sse41_b0_aligned,
    vorn_blas_ssse3_dgemm_kernel_sse41_b1_aligned, vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b0,
    vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b1,
    vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b0_aligned,
    vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b1_aligned;

// The generic path and its reproducible twin.
vorn::narrow::DenseCopy vorn_blas_generic_dgemm_copyan, vorn_blas_generic_dgemm_copyat,
    vorn_blas_repro_dgemm_copyat;
vorn::narrow::UnscaledCopy vorn_blas_generic_dgemm_copybn, vorn_blas_generic_dgemm_copybt,
    vorn_blas_repro_dgemm_copybn;
vorn::narrow::GenericKernel vorn_blas_generic_dgemm_kernel, vorn_blas_generic_dgemm_kernel_ktail;

// Its routines for family 10h, with SSE3.
vorn::narrow::PanelCopy vorn_blas_generic_dgemm_copy_scaled, vorn_blas_generic_dgemm_copyan_fam10h,
    vorn_blas_generic_dgemm_copyat_fam10h, vorn_blas_generic_dgemm_copybn_fam10h,
    vorn_blas_generic_dgemm_copybt_fam10h, vorn_blas_repro_dgemm_copyat_fam10h,
    vorn_blas_repro_dgemm_copybn_fam10h, vorn_blas_repro_dgemm_copybt_fam10h;
vorn::narrow::SpacedKernel vorn_blas_generic_dgemm_kernel_alt;

// Its routines with AVX; the kernels also need FMA or FMA4. torvane8 exports those with C linkage.
extern "C" {
vorn::narrow::DenseCopy vorn_blas_generic_dgemm_copyan_bdz, vorn_blas_generic_dgemm_copybn_bdz,
    vorn_blas_repro_dgemm_copyan_bdz, vorn_blas_repro_dgemm_copybn_bdz;
vorn::narrow::ZenKernel vorn_blas_generic_dgemm_kernel_zen, vorn_blas_repro_dgemm_kernel_zen;
}
vorn::narrow::DenseCopy vorn_blas_generic_dgemm_copyat_bdz, vorn_blas_generic_dgemm_copybt_bdz;
vorn::narrow::ZenKernel vorn_blas_generic_dgemm_kernel_zen_fma4;
