// The kernels of DTRSM and DTRMM for a block that meets the diagonal, on code paths 7 (avx512),
// 6 (avx512_zep) and 5 (avx2). They take the dense panels of DGEMM's packed kernels, check no
// argument and keep no state.
#pragma once

#include "kernels/index.h"

namespace vorn {

// An operation on one side and triangle: 1 to 4 are right upper, right lower, left upper and left
// lower, of op(A).
struct Variant {
    bool solve;
    int number;

    // The triangle's lines are the rows of the A panel; otherwise the columns of the B panel.
    constexpr bool left() const { return number >= 3; }
    // A line uses the steps up to its diagonal; otherwise those from its diagonal on.
    constexpr bool before() const { return number == 1 || number == 4; }
};

constexpr Variant dtrsm_variant(int number) {
    return {true, number};
}
constexpr Variant dtrmm_variant(int number) {
    return {false, number};
}

// Line i of the triangle has its diagonal at step offset + i. In DTRSM 2 and 3 the offset counts
// the steps behind the last line's diagonal instead. What a line doesn't use is never read, and
// neither is alpha.
//
// DTRMM: C := A * B.
//
// DTRSM: the triangle is packed negated, with the reciprocals on its diagonal. C is the right-hand
// side and becomes the solution. That also goes into the other panel, at the steps of the diagonal;
// its other used steps hold what was solved before.
using TriangularKernel = void(const i64* m, const i64* n, const i64* k, const double* alpha,
                              double* a, double* b, double* c, i64 ldc, i64 offset);

// -1 / x without a division. It needs AVX-512ER.
double zep_negative_reciprocal(double x);

} // namespace vorn

// Code path 7.
vorn::TriangularKernel vorn_blas_avx512_dtrsm_kernel_1, vorn_blas_avx512_dtrsm_kernel_2,
    vorn_blas_avx512_dtrsm_kernel_3, vorn_blas_avx512_dtrsm_kernel_4;
vorn::TriangularKernel vorn_blas_avx512_dtrmm_kernel_1, vorn_blas_avx512_dtrmm_kernel_2,
    vorn_blas_avx512_dtrmm_kernel_3, vorn_blas_avx512_dtrmm_kernel_4;

// Code path 6.
vorn::TriangularKernel vorn_blas_avx512_zep_dtrsm_kernel_1, vorn_blas_avx512_zep_dtrsm_kernel_2,
    vorn_blas_avx512_zep_dtrsm_kernel_3, vorn_blas_avx512_zep_dtrsm_kernel_4;
vorn::TriangularKernel vorn_blas_avx512_zep_dtrmm_kernel_1, vorn_blas_avx512_zep_dtrmm_kernel_2,
    vorn_blas_avx512_zep_dtrmm_kernel_3, vorn_blas_avx512_zep_dtrmm_kernel_4;

// Code path 5.
vorn::TriangularKernel vorn_blas_avx2_dtrsm_kernel_1, vorn_blas_avx2_dtrsm_kernel_2,
    vorn_blas_avx2_dtrsm_kernel_3, vorn_blas_avx2_dtrsm_kernel_4;
vorn::TriangularKernel vorn_blas_avx2_dtrmm_kernel_1, vorn_blas_avx2_dtrmm_kernel_2,
    vorn_blas_avx2_dtrmm_kernel_3, vorn_blas_avx2_dtrmm_kernel_4;
vorn::TriangularKernel vorn_blas_avx2_dtrsm_kernel_1_strict, vorn_blas_avx2_dtrsm_kernel_2_strict,
    vorn_blas_avx2_dtrsm_kernel_3_strict, vorn_blas_avx2_dtrsm_kernel_4_strict;
vorn::TriangularKernel vorn_blas_avx2_dtrmm_kernel_1_strict, vorn_blas_avx2_dtrmm_kernel_2_strict,
    vorn_blas_avx2_dtrmm_kernel_3_strict, vorn_blas_avx2_dtrmm_kernel_4_strict;
