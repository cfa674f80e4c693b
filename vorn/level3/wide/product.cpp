#include "level3/wide/product.h"

namespace vorn::wide {

void Product::run_block(Range rows, Range steps, bool packs_whole) const {
    const Matrix a_panel =
        packs_whole ? pack_a(rows, steps, 0) : lines_of(plan.a_panel, steps.count, {0, rows.count});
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

void Product::run_prepacked() const {
    const Range rows{0, c.rows}, steps{0, a.cols};
    const Matrix a_panel = lines_of(plan.a_panel, steps.count, rows);
    for_blocks({0, c.cols}, plan.n_block,
               [&](Range cols) { multiply(a_panel, pack_b(steps, cols), rows, cols, steps); });
}

Matrix Product::pack_a(Range rows, Range steps, i64 first_line) const {
    Matrix panel = lines_of(plan.a_panel, steps.count, {first_line, rows.count});
    const i64 offset = steps.first - rows.first;
    desc.slot2(part(a, rows, steps), panel, &alpha, &offset);
    return panel;
}

Matrix Product::pack_b(Range steps, Range cols) const {
    Matrix panel = lines_of(plan.b_panel, steps.count, {0, cols.count});
    const i64 offset = steps.first - cols.first;
    desc.slot3(part(b, steps, cols), panel, &ONE, &offset);
    return panel;
}

void Product::multiply(const Matrix& a_panel, const Matrix& b_panel, Range rows, Range cols,
                       Range steps) const {
    const i64 offset = diagonal ? *diagonal + rows.first - cols.first : 0;
    desc.kernel(&ONE, a_panel, b_panel, steps.first == 0 ? &beta : &ONE, part(c, rows, cols),
                &offset);
}

} // namespace vorn::wide
