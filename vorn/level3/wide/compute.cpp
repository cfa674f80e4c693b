#include "level3/wide/compute.h"

#include "level3/wide/workspace.h"
#include "service/xerbla.h"

#include <algorithm>

namespace vorn::wide {
namespace {

constexpr double ONE = 1;
constexpr i64 NO_OFFSET = 0;

struct Range {
    i64 first, count;
};

template <class Visit>
void for_blocks(Range whole, i64 block, Visit visit) {
    for (i64 done = 0; done < whole.count; done += block)
        visit(Range{whole.first + done, std::min(block, whole.count - done)});
}

Matrix part(const Matrix& matrix, Range rows, Range cols) {
    return matrix.block(rows.first, rows.count, cols.first, cols.count);
}

// The strips of a panel lie as close as its present depth lets them.
Matrix lines_of(Matrix panel, i64 depth, Range lines) {
    panel.rows = depth;
    return part(panel, {0, depth}, lines);
}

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

struct Product {
    const Params& params;
    const Matrix &a, &b, &c;
    const Plan& plan;
    const Desc& desc;

    void run() const {
        const Range m{0, c.rows}, k{0, a.cols};
        const std::int32_t order = desc.blocking.loop_order;
        if (order == Blocking::k_outermost || order == Blocking::a_packed_whole)
            for_blocks(k, plan.k_block, [&](Range steps) {
                for_blocks(m, plan.m_block, [&](Range rows) { run_block(rows, steps); });
            });
        else
            for_blocks(m, plan.m_block, [&](Range rows) {
                for_blocks(k, plan.k_block, [&](Range steps) { run_block(rows, steps); });
            });
    }

    // One block of A against all of B. As a rule each of its strips is packed when it is first
    // needed, and multiplied while it is still in the cache.
    void run_block(Range rows, Range steps) const {
        const bool packs_whole = desc.blocking.loop_order == Blocking::a_packed_whole;
        const Matrix a_panel = packs_whole ? pack_a(rows, steps, 0)
                                           : lines_of(plan.a_panel, steps.count, {0, rows.count});
        for_blocks({0, c.cols}, plan.n_block, [&](Range cols) {
            const Matrix b_panel = pack_b(steps, cols);
            if (packs_whole || cols.first > 0)
                return multiply(a_panel, b_panel, rows, cols, steps);
            // A strip that no later block of B needs makes room for the next.
            const bool keeps_strips = cols.count < c.cols;
            for_blocks(rows, desc.blocking.m_r, [&](Range strip) {
                const i64 line = keeps_strips ? strip.first - rows.first : 0;
                multiply(pack_a(strip, steps, line), b_panel, strip, cols, steps);
            });
        });
    }

    Matrix pack_a(Range rows, Range steps, i64 first_line) const {
        Matrix panel = lines_of(plan.a_panel, steps.count, {first_line, rows.count});
        const i64 offset = steps.first - rows.first;
        desc.slot2(part(a, rows, steps), panel, &params.alpha, &offset);
        return panel;
    }

    Matrix pack_b(Range steps, Range cols) const {
        Matrix panel = lines_of(plan.b_panel, steps.count, {0, cols.count});
        const i64 offset = steps.first - cols.first;
        desc.slot3(part(b, steps, cols), panel, &ONE, &offset);
        return panel;
    }

    void multiply(const Matrix& a_panel, const Matrix& b_panel, Range rows, Range cols,
                  Range steps) const {
        desc.kernel(&ONE, a_panel, b_panel, steps.first == 0 ? &params.beta : &ONE,
                    part(c, rows, cols), &NO_OFFSET);
    }
};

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
        Product{params, left, right, c, work.plan(), desc}.run();
    else
        desc.fallback(params, a, b, &c);
}

void compute_prepacked(Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                       Plan& plan, const Desc& desc) {
    if (!apply_beta(params, a.cols, c, desc))
        return;
    if (vorn_serv_alloc_failed(plan.buffer, "DGEMM") || a.cols > plan.k_block)
        return desc.fallback(params, a, b, &c);

    const Product product{params, a, b, c, plan, desc};
    const Range rows{0, c.rows}, steps{0, a.cols};
    const Matrix a_panel = lines_of(plan.a_panel, steps.count, rows);
    for_blocks({0, c.cols}, plan.n_block, [&](Range cols) {
        product.multiply(a_panel, product.pack_b(steps, cols), rows, cols, steps);
    });
}

} // namespace vorn::wide
