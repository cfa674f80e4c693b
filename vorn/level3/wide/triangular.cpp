#include "level3/wide/triangular.h"

#include "level3/wide/workspace.h"

namespace vorn::wide {
namespace {

// Some lines of the triangle with the steps of one k block, packed.
struct Piece {
    Matrix panel;
    Range lines;
};

struct Loops {
    Variant variant;
    const Matrix &a, &b;
    const Plan& plan;
    const Desc& desc;

    // A solve needs the lines that it uses solved, a multiplication needs them as they were.
    const bool forward = variant.solve == variant.before();
    const i64 order = variant.left() ? b.rows : b.cols;

    void run() const {
        for_blocks({0, order}, plan.k_block, forward, [&](Range block) {
            const Range users = variant.before() ? from_to(block.first, order) //
                                                 : from_to(0, block.end());
            variant.left() ? run_left(block, users) : run_right(block, users);
        });
    }

    // A solve's kernel fills the A panel itself.
    void run_right(Range block, Range users) const {
        for_blocks({0, b.rows}, plan.m_block, [&](Range rows) {
            Matrix x = lines_of(plan.a_panel, block.count, {0, rows.count});
            if (!variant.solve)
                desc.slot2(part(b, rows, block), x, &ONE, nullptr);
            for_blocks(users, plan.n_block, forward,
                       [&](Range cols) { apply(pack(block, cols, 0), block, x, rows); });
        });
    }

    // A solve's kernel fills the B panel for the first rows; for later ones it is packed from B.
    // Then a part of the block may be unsolved yet, or multiplied already. No kernel uses that.
    void run_left(Range block, Range users) const {
        bool kernel_fills_x = variant.solve;
        for_blocks(users, plan.m_block, forward, [&](Range rows) {
            for_blocks({0, b.cols}, plan.n_block, [&](Range cols) {
                Matrix x = lines_of(plan.b_panel, block.count, {0, cols.count});
                if (!kernel_fills_x)
                    desc.slot3(part(b, block, cols), x, &ONE, nullptr);
                if (cols.first > 0)
                    return apply({lines_of(plan.a_panel, block.count, {0, rows.count}), rows},
                                 block, x, cols);
                // Each strip is used while it is still in the cache.
                const bool keeps_strips = !variant.solve || cols.count < b.cols;
                for_blocks(rows, desc.blocking.m_r, forward, [&](Range strip) {
                    const i64 place = keeps_strips ? strip.first - rows.first : 0;
                    apply(pack(block, strip, place), block, x, cols);
                });
            });
            kernel_fills_x = false;
        });
    }

    // At line `place` of the triangle's panel. Negated for a solve, so that all its kernels add.
    Piece pack(Range block, Range lines, i64 place) const {
        const double scalar = variant.solve ? -1 : 1;
        const i64 offset = lines.first - block.first;
        Matrix panel = lines_of(variant.left() ? plan.a_panel : plan.b_panel, block.count,
                                {place, lines.count});
        if (variant.left())
            desc.slot2(part(a, lines, block), panel, &scalar, &offset);
        else
            desc.slot3(part(a, block, lines), panel, &scalar, &offset);
        if (desc.aux1)
            desc.aux1(panel, offset);
        return {panel, lines};
    }

    // `x` is the panel of B's part in the block, for the rows or columns `across` the triangle.
    void apply(const Piece& piece, Range block, const Matrix& x, Range across) const {
        const auto call = [&](KernelCall* kernel, Range lines, const i64* offset) {
            if (lines.count < 1)
                return;
            const Matrix t = lines_of(piece.panel, block.count, lines.in(piece.lines));
            if (variant.left())
                kernel(&ONE, t, x, &ONE, part(b, lines, across), offset);
            else
                kernel(&ONE, x, t, &ONE, part(b, across, lines), offset);
        };
        const bool before = variant.before();
        const i64 edge =
            std::clamp(before ? block.end() : block.first, piece.lines.first, piece.lines.end());
        const Range front = from_to(piece.lines.first, edge),
                    back = from_to(edge, piece.lines.end());
        const Range inside = before ? front : back;
        const i64 offset =
            variant.solve && !before ? block.end() - inside.end() : inside.first - block.first;
        call(desc.aux2, inside, &offset);
        call(desc.kernel, before ? back : front, nullptr);
    }
};

} // namespace

void run_triangular(Variant variant, Params& params, const Matrix& a, const Matrix& b,
                    const Plan& plan, const Desc& desc) {
    const Workspace work(plan, desc.name);
    if (!work)
        return desc.fallback(params, a, b, nullptr);
    if (params.alpha != 1)
        desc.slot1(b, &params.alpha);
    if (params.alpha == 0)
        return;
    params.alpha = 1;
    Loops{variant, a, b, work.plan(), desc}.run();
}

} // namespace vorn::wide
