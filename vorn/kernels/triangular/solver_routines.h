// The arithmetic of code path 5's recursive solve: a triangle is packed once, then strips of 8 or 4
// right-hand sides are solved against it. No routine checks an argument or needs an alignment.
//
// The unknowns are the rows of X on the left side and its columns on the right. Position p is the
// p-th that is solved: counted from the first (fwd) if op(A) is lower on the left or upper on the
// right, else from the last (bwd). With c(p, q) for the factor of position q in position p,
//
//     x(p) = (b(p) - c(p, 0) * x(0) - ... - c(p, p - 1) * x(p - 1)) / c(p, p)
//
// in this order, each step fused.
#pragma once

#include "kernels/index.h"

namespace vorn {

// The positions go in groups of this many; those that are left over are a group each.
constexpr int SOLVER_GROUP = 4;

// Packs the c(p, q), group after group: the group's factors of each earlier position, then its own
// triangle row by row. The diagonal has slots only under the letter N: `recip` puts the reciprocals
// there, `diag` the entries. The other letters that count are L, L and T.
using PackTriangle = void(const char* side, const char* uplo, const char* trans, const char* diag,
                          const i64* order, const double* a, const i64* lda, double* packed);

// Solves `count` right-hand sides in B, a multiple of the strip's width; `copy` is room for one
// strip. The left side solves whole groups only. `unit` wants a triangle without a diagonal,
// `recip` multiplies by what its slots hold, and `div` divides by it.
using SolveStrips = void(const i64* order, const i64* count, const double* packed, double* copy,
                         double* b, const i64* ldb);

} // namespace vorn

vorn::PackTriangle vorn_blas_avx2_dtrsm_pack_recip, vorn_blas_avx2_dtrsm_pack_diag;

vorn::SolveStrips vorn_blas_avx2_dtrsm_solve_left_fwd_unit_8,
    vorn_blas_avx2_dtrsm_solve_left_fwd_unit_4, vorn_blas_avx2_dtrsm_solve_left_fwd_recip_8,
    vorn_blas_avx2_dtrsm_solve_left_fwd_recip_4, vorn_blas_avx2_dtrsm_solve_left_fwd_div_8,
    vorn_blas_avx2_dtrsm_solve_left_fwd_div_4;
vorn::SolveStrips vorn_blas_avx2_dtrsm_solve_left_bwd_unit_8,
    vorn_blas_avx2_dtrsm_solve_left_bwd_unit_4, vorn_blas_avx2_dtrsm_solve_left_bwd_recip_8,
    vorn_blas_avx2_dtrsm_solve_left_bwd_recip_4, vorn_blas_avx2_dtrsm_solve_left_bwd_div_8,
    vorn_blas_avx2_dtrsm_solve_left_bwd_div_4;
vorn::SolveStrips vorn_blas_avx2_dtrsm_solve_right_fwd_unit_8,
    vorn_blas_avx2_dtrsm_solve_right_fwd_unit_4, vorn_blas_avx2_dtrsm_solve_right_fwd_recip_8,
    vorn_blas_avx2_dtrsm_solve_right_fwd_recip_4, vorn_blas_avx2_dtrsm_solve_right_fwd_div_8,
    vorn_blas_avx2_dtrsm_solve_right_fwd_div_4;
vorn::SolveStrips vorn_blas_avx2_dtrsm_solve_right_bwd_unit_8,
    vorn_blas_avx2_dtrsm_solve_right_bwd_unit_4, vorn_blas_avx2_dtrsm_solve_right_bwd_recip_8,
    vorn_blas_avx2_dtrsm_solve_right_bwd_recip_4, vorn_blas_avx2_dtrsm_solve_right_bwd_div_8,
    vorn_blas_avx2_dtrsm_solve_right_bwd_div_4;
