// The packing and the strips of code path 5's recursive solve.
#include "kernels/triangular/solver.h"

using namespace vorn;

void vorn_blas_avx2_dtrsm_pack_recip(const char* side, const char* uplo, const char* trans,
                                     const char* diag, const i64* order, const double* a,
                                     const i64* lda, double* packed) {
    pack_triangle<true>(*side, *uplo, *trans, *diag, *order, a, *lda, packed);
}

void vorn_blas_avx2_dtrsm_pack_diag(const char* side, const char* uplo, const char* trans,
                                    const char* diag, const i64* order, const double* a,
                                    const i64* lda, double* packed) {
    pack_triangle<false>(*side, *uplo, *trans, *diag, *order, a, *lda, packed);
}

#define VORN_SOLVE_STRIPS(name, solve, direction, step, width)                                     \
    void name(const i64* order, const i64* count, const double* packed, double* copy, double* b,   \
              const i64* ldb) {                                                                    \
        solve<Avx2, Direction::direction, DiagonalStep::step, width>(*order, *count, packed, copy, \
                                                                     Dense{b, *ldb});              \
    }

VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_fwd_unit_8, solve_left, forward, none, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_fwd_unit_4, solve_left, forward, none, 4)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_fwd_recip_8, solve_left, forward, multiply, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_fwd_recip_4, solve_left, forward, multiply, 4)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_fwd_div_8, solve_left, forward, divide, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_fwd_div_4, solve_left, forward, divide, 4)

VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_bwd_unit_8, solve_left, backward, none, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_bwd_unit_4, solve_left, backward, none, 4)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_bwd_recip_8, solve_left, backward, multiply, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_bwd_recip_4, solve_left, backward, multiply, 4)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_bwd_div_8, solve_left, backward, divide, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_left_bwd_div_4, solve_left, backward, divide, 4)

VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_fwd_unit_8, solve_right, forward, none, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_fwd_unit_4, solve_right, forward, none, 4)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_fwd_recip_8, solve_right, forward, multiply, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_fwd_recip_4, solve_right, forward, multiply, 4)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_fwd_div_8, solve_right, forward, divide, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_fwd_div_4, solve_right, forward, divide, 4)

VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_bwd_unit_8, solve_right, backward, none, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_bwd_unit_4, solve_right, backward, none, 4)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_bwd_recip_8, solve_right, backward, multiply, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_bwd_recip_4, solve_right, backward, multiply, 4)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_bwd_div_8, solve_right, backward, divide, 8)
VORN_SOLVE_STRIPS(vorn_blas_avx2_dtrsm_solve_right_bwd_div_4, solve_right, backward, divide, 4)
