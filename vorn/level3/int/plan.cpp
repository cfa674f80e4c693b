#include "level3/int/plan.h"

#include "service/blocks.h"

#include <algorithm>

namespace vorn {
namespace {

struct Grid {
    i64 rows, cols;

    void halve_columns() { rows *= 2, cols /= 2; }
};

void set_grid(Plan& plan, Grid grid, i64 k_groups = 1) {
    plan.grid_rows = std::int32_t(grid.rows);
    plan.grid_cols = std::int32_t(grid.cols);
    plan.k_groups = std::int32_t(k_groups);
}

// All paths but 6 decide alike, each by measures of its own.
struct Measures {
    bool is_big;     // enough for all threads to share the panels of A
    bool is_uneven;  // neither rows nor columns alone would share out well
    i64 fewest_rows; // for each thread, if the rows are to be shared out
    Grid grid;
};

void decide(const Job& job, const Measures& measures, Plan& plan) {
    const i64 t = plan.team.size;
    plan.partition_kind = Plan::even;
    plan.work_mode = Plan::own_panels;
    if (job.is_unscaled && (job.has_offsets || measures.is_big)) {
        plan.partition_mode = Plan::by_columns;
        plan.work_mode = Plan::shared_a;
        plan.team.packers = plan.team.size;
    } else if (!job.has_offsets && !measures.is_big && measures.is_uneven) {
        plan.partition_mode = Plan::grid_down;
        set_grid(plan, measures.grid);
    } else {
        const bool rows = job.m > job.n && (job.m / t >= measures.fewest_rows || job.n < t);
        plan.partition_mode = rows ? Plan::by_rows : Plan::by_columns;
    }
}

// Whether to trade columns of the grid for rows. A share of 193 to 384 columns fills one block of
// B well; `first_share` is the one that is held against the upper bound.
bool wants_more_rows(const Job& job, Grid grid, i64 first_share) {
    const bool fills_a_block = job.n / grid.cols > 192 && first_share <= 384;
    return grid.cols % 2 == 0 && !fills_a_block && job.m / grid.rows >= 768 && grid.rows < 4;
}

Grid wide_grid(const Job& job, i64 t) {
    const auto is_too_narrow = [&](Grid grid) {
        return grid.cols > 1 && job.n / grid.cols < 8 && job.m / grid.rows >= 96;
    };
    Grid grid{1, t};
    while (is_too_narrow(grid) || wants_more_rows(job, grid, job.n / t))
        grid.halve_columns();
    return grid;
}

Grid generic_grid(const Job& job, i64 t) {
    Grid grid{1, t};
    while (wants_more_rows(job, grid, job.n / grid.cols))
        grid.halve_columns();
    return grid;
}

// Path 6.

i64 largest_divisor(i64 number, i64 limit) {
    i64 divisor = std::clamp<i64>(limit, 1, number);
    while (number % divisor != 0)
        --divisor;
    return divisor;
}

// A small C with a long k: there aren't enough blocks of C for the threads.
bool is_deep(const Job& job, i64 t) {
    return job.k / std::max(job.m, job.n) > 4 &&
           ceil_div(job.m, 256) * ceil_div(job.n, 112) < t / 2;
}

void split_depth(const Job& job, Plan& plan) {
    const i64 t = plan.team.size, column_blocks = std::max<i64>(1, job.n / 960);
    const bool halve_rows = job.m / 1024 > 1 && t >= 8 && t % 2 == 0;
    i64 groups = halve_rows ? t / 2 : t;
    if (column_blocks > 1 && groups >= 8 && groups % 2 == 0)
        groups /= 2;
    const i64 most = std::min({ceil_div(job.k, 384), groups, 4 * job.n * (209715200 / job.m)});
    const i64 k_groups = largest_divisor(t, most);
    const i64 cols = largest_divisor(t / k_groups, column_blocks);
    plan.partition_mode = Plan::split_k;
    set_grid(plan, {t / k_groups / cols, cols}, k_groups);
}

// At best a grid whose columns get whole blocks of B, and at most a quarter of the cores in a row.
Grid many_core_grid(const Job& job, const Blocking& blocking, i64 nb, i64 cores, i64 t) {
    const i64 quarter = ceil_div(cores, 4);
    i64 rows = t / quarter + 1;
    while (rows > 0 && (t % rows != 0 || t / rows > quarter || job.n % (t / rows * nb) != 0))
        --rows;
    if (rows == 0)
        rows = std::min<i64>(ceil_div(t, quarter), 4);
    Grid grid{rows, t / rows};

    if (job.n / grid.cols < 2 * blocking.n_r) {
        grid.cols = std::max<i64>(1, job.n / ((job.m < 4000 ? 2 : 8) * blocking.n_r));
        grid.rows = t / grid.cols;
    }
    if (job.m / grid.rows < blocking.m_r)
        grid.rows = ceil_div(job.m, blocking.m_r);
    return grid;
}

constexpr i64 GROUP_SIZE = 4;

// 0 if the product isn't to look ahead. `used` threads of `t` are in the grid.
std::int32_t lookahead_depth(const Job& job, i64 t, i64 used, i64 cores) {
    const bool is_wide = job.m >= 512 && job.n / 112 > t && job.k / 336 >= 2;
    const bool is_tall = job.m >= 1008 && job.k >= 1008;
    const bool is_large = job.m >= 6400 && job.n >= 6400 && used >= cores - 2;
    if (used >= GROUP_SIZE && (is_wide || is_tall || is_large))
        for (const std::int32_t depth : {1, 2})
            if (4 * (depth * job.n - 448) >= 224 * used)
                return depth;
    return 0;
}

} // namespace

void plan_wide(const Job& job, Plan& plan) {
    const i64 m = job.m, n = job.n, t = plan.team.size;
    const bool rows_fit = m % t == 0 && m / t % 16 == 0 && n > 8 && n < 256;
    decide(job,
           {.is_big = m >= 1000 && n >= 68 * t,
            .is_uneven = 256 * m > n * t && t * m < 256 * n && !rows_fit,
            .fewest_rows = 16,
            .grid = wide_grid(job, t)},
           plan);
}

void plan_generic(const Job& job, Plan& plan) {
    const i64 m = job.m, n = job.n;
    decide(job,
           {.is_big = m >= 1000 && n >= 500,
            .is_uneven = 256 * m > 20 * n && 20 * m < 256 * n,
            .fewest_rows = 8,
            .grid = generic_grid(job, plan.team.size)},
           plan);
}

void plan_many_cores(const Job& job, const Blocking& blocking, i64 nb, int cores, Plan& plan) {
    const i64 t = plan.team.size;
    const i64 wanted = 2688 * std::min(2000 * t, job.m) + 1344 * std::min(112 * t, job.n);
    plan.fast_memory_flag =
        std::uint64_t(vorn_serv_fast_memory_remaining()) > std::uint64_t(wanted);
    plan.lookahead_rows = 20000;
    plan.partition_kind = Plan::even;
    if (is_deep(job, t))
        return split_depth(job, plan);

    const Grid grid = many_core_grid(job, blocking, nb, cores, t);
    set_grid(plan, grid);
    if (grid.cols == 1) {
        plan.partition_kind = Plan::register_blocks;
        plan.partition_mode = Plan::by_rows;
    } else if (grid.rows == 1) {
        plan.partition_mode = Plan::by_columns;
        plan.work_mode = Plan::shared_a;
    } else {
        plan.partition_kind = Plan::register_blocks;
        plan.partition_mode = Plan::grid_across;
        plan.work_mode = Plan::grid_teams;
    }

    i64 used = grid.rows * grid.cols;
    if (const std::int32_t depth = lookahead_depth(job, t, used, cores)) {
        plan.partition_mode = Plan::by_tasks;
        plan.work_mode = Plan::look_ahead;
        plan.group_size = GROUP_SIZE;
        plan.lookahead_depth = depth;
        used -= used % GROUP_SIZE;
    }
    plan.team.size = plan.team.packers = std::int32_t(used);
}

} // namespace vorn
