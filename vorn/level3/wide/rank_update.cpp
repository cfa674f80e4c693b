#include "level3/wide/rank_update.h"

#include "level3/wide/product.h"
#include "service/xerbla.h"

#include <optional>

namespace vorn::wide {
namespace {

// The beta that is left for the kernels, 0 or 1; none if they have nothing to do.
std::optional<double> apply_beta(const Params& params, i64 k, const Matrix& c, const i64* offset,
                                 const Desc& desc) {
    if (c.rows < 1 || c.cols < 1)
        return {};
    const bool has_product = k > 0 && params.alpha != 0;
    if (params.beta == 0 && has_product)
        return 0;
    if (params.beta != 1)
        desc.aux3(c, &params.beta, offset);
    return has_product ? std::optional(ONE) : std::nullopt;
}

// The rows that are left are shared evenly among the blocks that they need.
i64 next_rows(i64 rest, i64 m_block, i64 m_r) {
    return rest <= m_block ? rest : std::min(rest, round_up(rest / (rest / m_block + 1), m_r));
}

} // namespace

void scale_triangle(DgemmScale* scale, const Matrix& c, const double* beta, i64 offset) {
    constexpr i64 one_column = 1;
    for (i64 j = 0; j < c.cols; ++j) {
        const Range rows = rows_in_triangle(c.flags & Matrix::upper, c.rows, j, offset);
        scale(&rows.count, &one_column, beta, c.at<double>(rows.first, j), &c.ld);
    }
}

std::int32_t rank_update(Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                         const i64* offset, Plan* plan, MakePlan* make_plan, const Desc& desc) {
    const auto beta = apply_beta(params, a.cols, c, offset, desc);
    if (!beta)
        return 0;
    Plan own;
    if (!plan) {
        make_plan(a, b, desc.blocking, own);
        plan = &own;
    }
    plan->allocate(*plan);
    if (vorn_serv_alloc_failed(plan->buffer, desc.name)) {
        params.beta = *beta;
        return NO_BUFFER;
    }

    const Product product{params.alpha, *beta, a, b, c, *plan, desc, offset};
    for_blocks({0, a.cols}, plan->k_block, [&](Range steps) {
        for (Range rows{0, 0}; rows.end() < c.rows;) {
            rows = {rows.end(), next_rows(c.rows - rows.end(), plan->m_block, desc.blocking.m_r)};
            product.run_block(rows, steps);
        }
    });
    plan->release(*plan);
    return 0;
}

std::int32_t rank_update_prepacked(Params& params, const Matrix& a, const Matrix& b,
                                   const Matrix& c, const i64* offset, const Plan& plan,
                                   const Desc& desc) {
    const auto beta = apply_beta(params, a.cols, c, offset, desc);
    if (!beta)
        return 0;
    if (vorn_serv_alloc_failed(plan.buffer, desc.name) || a.cols > plan.k_block) {
        params.beta = *beta;
        return NO_BUFFER;
    }
    Product{params.alpha, *beta, a, b, c, plan, desc, offset}.run_prepacked();
    return 0;
}

} // namespace vorn::wide
