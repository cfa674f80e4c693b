// DTRSM and DTRMM on panels, in place in B. op(A) is cut into k blocks along its diagonal, and each
// block's steps are packed piece by piece. A piece's lines inside the block go to the triangular
// kernel (`aux2`), which overwrites their part of B; the others go to `kernel`, which adds to it.
// Beside the plan routines, `Path` has
//
//     dividing_dtrsm   the whole solve without reciprocals
//     narrow_b         the columns below which DTRMM takes B as narrow
#pragma once

#include "kernels/triangular/tile_kernels.h"
#include "level3/wide/blocks.h"
#include "level3/wide/extreme_diagonal.h"
#include "level3/wide/records.h"

namespace vorn::wide {

// Scales B by alpha and runs the loops; without a buffer, the fallback does both.
void run_triangular(Variant variant, Params& params, const Matrix& a, const Matrix& b,
                    const Plan& plan, const Desc& desc);

// A diagonal whose reciprocals don't all exist as normal numbers goes to a routine that divides.
template <class Path>
void dtrsm(Variant variant, Params& params, const Matrix& a, const Matrix& b, const Plan* plan,
           const Desc& desc) {
    if (b.rows < 1 || b.cols < 1)
        return;
    if (!(a.flags & Matrix::unit_diagonal) && has_extreme_diagonal(data_of(a), a.rows, a.ld))
        return Path::dividing_dtrsm(params.side, params.uplo, params.transa, params.diag, &b.rows,
                                    &b.cols, &params.alpha, data_of(a), &a.ld, data_of(b), &b.ld);
    const bool left = variant.left();
    Plan own;
    if (!plan)
        Path::block_plan_trsm(params.side_code, left ? a : b, left ? b : a, desc.blocking, own);
    run_triangular(variant, params, a, b, plan ? *plan : own, desc);
}

// The k block is made of whole strips of the triangle. On the left of a narrow B it is no deeper
// than B is wide.
template <class Path>
void dtrmm(Variant variant, Params& params, const Matrix& a, const Matrix& b, const Plan* plan,
           const Desc& desc) {
    const bool left = variant.left();
    if (left && (b.rows < 1 || b.cols < 1))
        return;
    Plan own;
    if (!plan) {
        Path::block_plan(left ? a : b, left ? b : a, desc.blocking, own);
        own.k_block = round_up(left && b.cols < Path::narrow_b ? b.cols : own.k_block,
                               left ? desc.blocking.m_r : desc.blocking.n_r);
    }
    run_triangular(variant, params, a, b, plan ? *plan : own, desc);
}

} // namespace vorn::wide

#define VORN_DTRSM_COMPUTE(name, Path, number)                                                     \
    std::int32_t name(Params& params, Matrix& a, const Matrix& b, const Matrix*, Plan* plan,       \
                      const Desc& desc) {                                                          \
        dtrsm<Path>(dtrsm_variant(number), params, a, b, plan, desc);                              \
        return 0;                                                                                  \
    }

#define VORN_DTRMM_COMPUTE(name, Path, number)                                                     \
    std::int32_t name(Params& params, Matrix& a, const Matrix& b, const Matrix*, Plan* plan,       \
                      const Desc& desc) {                                                          \
        dtrmm<Path>(dtrmm_variant(number), params, a, b, plan, desc);                              \
        return 0;                                                                                  \
    }

#define VORN_TRIANGULAR_KERNEL_CALL(name, kernel)                                                  \
    void name(const double* alpha, const Matrix& a_panel, const Matrix& b_panel, const double*,    \
              const Matrix& c, const i64* offset) {                                                \
        kernel(&c.rows, &c.cols, &a_panel.rows, alpha, data_of(a_panel), data_of(b_panel),         \
               data_of(c), c.ld, *offset);                                                         \
    }
