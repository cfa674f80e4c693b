#include "level3/wide/compute.h"

#include "level3/wide/product.h"
#include "level3/wide/workspace.h"
#include "service/xerbla.h"

namespace vorn::wide {
namespace {

// Leaves the kernels a beta of 0 or 1; false if nothing is left for them.
bool apply_beta(Params& params, i64 k, const Matrix& c, const Desc& desc) {
    if (c.rows < 1 || c.cols < 1)
        return false;
    const bool has_product = k > 0 && params.alpha != 0;
    if (params.beta != 1 && !(params.beta == 0 && has_product)) {
        desc.slot1(c, &params.beta);
        if (k > 0 && params.beta != 0)
            params.beta = 1;
    }
    return has_product;
}

void run(const Product& product) {
    const Range m{0, product.c.rows}, k{0, product.a.cols};
    const Plan& plan = product.plan;
    const std::int32_t order = product.desc.blocking.loop_order;
    if (order == Blocking::k_outermost || order == Blocking::a_packed_whole)
        for_blocks(k, plan.k_block, [&](Range steps) {
            for_blocks(m, plan.m_block, [&](Range rows) {
                product.run_block(rows, steps, order == Blocking::a_packed_whole);
            });
        });
    else
        for_blocks(m, plan.m_block, [&](Range rows) {
            for_blocks(k, plan.k_block, [&](Range steps) { product.run_block(rows, steps); });
        });
}

// DSYMM, and the code behind it that its Hermitian twin would have.
bool is_symmetric(const Params& params) {
    return params.op == Params::dsymm || params.op == Params::dsymm + 1;
}

} // namespace

void compute(Params& params, Matrix& a, const Matrix& b, const Matrix& c, const Plan* plan,
             MakePlan* make_plan, const Desc& desc) {
    // A symmetric A on the right is the second factor. On the left its copies read it transposed.
    const bool exchanged = is_symmetric(params) && params.side_code != 0;
    if (is_symmetric(params) && !exchanged) {
        a.flags |= Matrix::transposed;
        a.addr = vorn_l3_addr_transposed;
    }
    const Matrix &left = exchanged ? b : a, &right = exchanged ? a : b;
    if (!apply_beta(params, left.cols, c, desc))
        return;

    Plan own;
    if (!plan)
        make_plan(left, right, desc.blocking, own);
    if (const Workspace work{plan ? *plan : own, "DGEMM"})
        run({params.alpha, params.beta, left, right, c, work.plan(), desc});
    else
        desc.fallback(params, a, b, &c);
}

void compute_prepacked(Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                       Plan& plan, const Desc& desc) {
    if (!apply_beta(params, a.cols, c, desc))
        return;
    if (vorn_serv_alloc_failed(plan.buffer, "DGEMM") || a.cols > plan.k_block)
        return desc.fallback(params, a, b, &c);
    Product{params.alpha, params.beta, a, b, c, plan, desc}.run_prepacked();
}

} // namespace vorn::wide
