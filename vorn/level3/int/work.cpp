#include "level3/int/work.h"

#include "level3/int/compute.h"
#include "service/buffer_cache.h"
#include "service/xerbla.h"

#include <algorithm>

void vorn_blas_gemm_s8u8s32_work_mode0(const vorn::Params& params, const vorn::Matrix& a,
                                       const vorn::Matrix& b, const vorn::Matrix& c,
                                       const vorn::Plan&, const vorn::IntDesc& desc) {
    desc.driver(params, a, b, c, nullptr, desc);
}

namespace vorn {
namespace {

using Team = Plan::Team;

// The lines of a shared panel: so many blocks, but no more than there is to pack.
i64 shared_lines(i64 blocks, i64 block, i64 lines, i64 unit) {
    return blocks * block > lines ? round_up(lines, unit) : blocks * block;
}

// For a team with so many rows: one block for each thread, up to ten.
Work bind_shared_a(const Worker& w, i64 rows) {
    Work work;
    w.init_copy(block_of(w.a, 0, rows, 0, w.a.cols), w.b, w.desc.blocking, work);
    work.buffer_mode = Work::a_only;
    work.mb = shared_lines(std::min(w.plan.team.size, 10), work.mb, rows, w.desc.blocking.m_r);
    return work;
}

// Between two barriers: before the first, others may still read the last panel.
template <class Pack>
void pack_together(const Team& team, i64 lines, i64 unit, Pack pack) {
    meet(team);
    if (team.number < team.packers)
        if (const Share mine = slice(lines, team.packers, team.number, unit); mine.count > 0)
            pack(mine.first, mine.count);
    meet(team);
}

// Both give the whole panel.
Matrix pack_shared_a(const Worker& w, const Matrix& block) {
    const Matrix& panel = w.plan.team.work->a_panel;
    const i64 depth = block.cols;
    pack_together(w.plan.team, block.rows, w.desc.blocking.m_r, [&](i64 i, i64 rows) {
        pack_a(w.desc, w.params, block_of(block, i, rows, 0, depth),
               lines_of(panel, depth, i, rows));
    });
    return lines_of(panel, depth, 0, block.rows);
}

Matrix pack_shared_b(const Worker& w, const Matrix& block) {
    const Matrix& panel = w.plan.column_team.work->b_panel;
    const i64 depth = block.rows;
    pack_together(w.plan.column_team, block.cols, w.desc.blocking.n_r, [&](i64 j, i64 cols) {
        pack_b(w.desc, w.params, block_of(block, 0, depth, j, cols),
               lines_of(panel, depth, j, cols));
    });
    return lines_of(panel, depth, 0, block.cols);
}

// When all are done with it.
void release_shared(const Team& team) {
    meet(team);
    if (team.number == 0)
        team.work->release(*team.work);
}

void multiply_with_shared_a(const Worker& w, Work& own) {
    const Work& shared = *w.plan.team.work;
    const i64 m = w.a.rows, n = w.b.cols, k = w.a.cols;
    for (i64 p = 0; p < k; p += shared.kb) {
        const i64 depth = std::min(shared.kb, k - p);
        Params params = w.params;
        if (p > 0)
            params.beta = 1;
        if (p + depth < k)
            params.offsetc_code = Params::no_offset;
        for (i64 i = 0; i < m; i += shared.mb) {
            const i64 rows = std::min(shared.mb, m - i);
            const Matrix a = block_of(w.a, i, rows, p, depth);
            own.a_panel = pack_shared_a(w, a);
            w.desc.driver(params, a, block_of(w.b, p, depth, 0, n), block_of(w.c, i, rows, 0, n),
                          &own, w.desc);
        }
    }
}

// One panel of A, which may have no rows, with all columns. The team's panel of B holds several
// blocks of `mb` columns.
void multiply_with_shared_b(const Worker& w, const Matrix& a_panel, i64 p, const Matrix& c) {
    const Work& shared = *w.plan.column_team.work;
    const i64 depth = a_panel.rows;
    for (i64 j = 0; j < c.cols; j += shared.nb) {
        const Matrix b_panel =
            pack_shared_b(w, block_of(w.b, p, depth, j, std::min(shared.nb, c.cols - j)));
        for (i64 first = 0; c.rows > 0 && first < b_panel.cols; first += shared.mb) {
            const i64 cols = std::min(shared.mb, b_panel.cols - first);
            multiply_panels(w.desc, a_panel, lines_of(b_panel, depth, first, cols),
                            p == 0 ? w.params.beta : 1, block_of(c, 0, c.rows, j + first, cols),
                            p == 0 ? w.params.offsetc_code : Params::no_offset);
        }
    }
}

void multiply_in_grid(const Worker& w) {
    const Work& shared = *w.plan.team.work;
    const i64 m = w.a.rows, k = w.a.cols, tallest = w.plan.tallest_share;
    // Each pass meets the other rows of the grid, so all make as many as the tallest.
    const i64 passes = ceil_div(tallest, bind_shared_a(w, tallest).mb);
    for (i64 p = 0; p < k; p += shared.kb)
        for (i64 pass = 0; pass < passes; ++pass) {
            const i64 i = std::min(pass * shared.mb, m), rows = std::min(shared.mb, m - i);
            const Matrix a = block_of(w.a, i, rows, p, std::min(shared.kb, k - p));
            multiply_with_shared_b(w, pack_shared_a(w, a), p, block_of(w.c, i, rows, 0, w.c.cols));
        }
}

} // namespace

Work Worker::bind() const {
    Work work;
    init_copy(a, b, desc.blocking, work);
    return work;
}

void Worker::allocate(Work& work) const {
    work.alloc(work);
    note_allocation(work.buffer);
}

void Worker::note_allocation(const void* block) const {
    if (vorn_serv_alloc_failed(block, name))
        *plan.failed = true;
}

void share_a(const Worker& w) {
    const Team& team = w.plan.team;
    if (team.number == 0) {
        *team.work = bind_shared_a(w, w.a.rows);
        w.allocate(*team.work);
    }
    Work own = w.bind(); // only for B
    w.allocate(own);
    meet(team);

    if (*w.plan.failed)
        w.desc.fallback(w.params, w.a, w.b, w.c);
    else
        multiply_with_shared_a(w, own);
    own.release(own);
    release_shared(team);
}

void share_a_and_b(const Worker& w) {
    const Team &row = w.plan.team, &column = w.plan.column_team;
    if (row.number == 0) {
        *row.work = bind_shared_a(w, w.a.rows);
        w.allocate(*row.work);
    }
    if (column.number == 0) {
        Work& work = *column.work = w.bind();
        work.buffer_mode = Work::b_only;
        work.mb = work.nb;
        work.nb = shared_lines(2 * column.size, work.nb, w.b.cols, w.desc.blocking.n_r);
        w.allocate(work);
    }
    // All must take the same way. After both barriers, each has heard from every thread of the
    // grid.
    meet(column);
    meet(row);

    if (*w.plan.failed)
        w.desc.fallback(w.params, w.a, w.b, w.c);
    else
        multiply_in_grid(w);
    release_shared(row);
    release_shared(column);
}

void split_k(const Worker& w, SumPartials* sum_partials) {
    const Plan& plan = w.plan;
    const i64 groups = plan.k_groups, cells = plan.grid_rows * plan.grid_cols;
    const i64 group = plan.team.number / cells, cell = plan.team.number % cells;
    const i64 m = w.c.rows, n = w.c.cols, size = sizeof(std::int32_t);
    const i64 ld = round_up(m, 128) + 16;

    Buffer owned; // by thread 0, until the last barrier
    void*& memory = plan.team.work->buffer;
    if (groups > 1) {
        if (plan.team.number == 0) {
            owned = Buffer((groups - 1) * n * ld * size, 4096);
            memory = owned.get();
        }
        meet(plan.team);
        if (vorn_serv_alloc_failed(memory, w.name)) {
            if (plan.team.number == 0)
                w.desc.driver(w.params, w.a, w.b, w.c, nullptr, w.desc);
            return;
        }
    }

    const Share rows = near_even_share(m, plan.grid_rows, cell % plan.grid_rows);
    const Share cols = near_even_share(n, plan.grid_cols, cell / plan.grid_rows);
    const Share depth = balanced_share(w.a.cols, groups, group);
    // The partial matrices, side by side.
    const Matrix partials = describe("N", m, (groups - 1) * n, memory, size, ld);
    const auto cell_of = [&](const Matrix& matrix, i64 first_column) {
        return block_of(matrix, rows.first, rows.count, first_column + cols.first, cols.count);
    };
    const Matrix c = cell_of(w.c, 0), target = group == 0 ? c : cell_of(partials, (group - 1) * n);

    Params params = w.params;
    if (group > 0)
        params.beta = 0;
    if (!target.offset)
        params.offsetc_code = Params::no_offset;
    w.desc.driver(params, block_of(w.a, rows.first, rows.count, depth.first, depth.count),
                  block_of(w.b, depth.first, depth.count, cols.first, cols.count), target, nullptr,
                  w.desc);

    if (groups > 1) {
        meet(plan.team);
        const Share mine = balanced_share(cols.count, groups, group);
        sum_partials(rows.count, cols.count, mine.first, mine.end(), 'N', column_of(c, 0), c.ld,
                     column_of(cell_of(partials, 0), 0), ld, n * ld, groups);
        meet(plan.team);
    }
}

} // namespace vorn
