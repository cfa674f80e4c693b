#include "level3/int/partition.h"

#include <algorithm>
#include <optional>

using namespace vorn;

namespace {

// An empty share begins at 0, so that its descriptor stays inside the matrix.
Share within(i64 length, i64 first, i64 count) {
    return first < length ? Share{first, std::min(count, length - first)} : Share{};
}

// The last part takes what is left.
Share blocks_of(i64 block, i64 length, i64 parts, i64 part) {
    return within(length, part * block, part == parts - 1 ? length : block);
}

// Multiples of the unit. The last part that gets an extra unit also gets the odd rest.
Share register_share(i64 length, i64 parts, i64 part, i64 unit) {
    const i64 base = length / parts / unit * unit, rest = length - parts * base;
    const i64 longer = std::max<i64>(1, rest / unit);
    if (part >= longer)
        return within(length, part * base + rest, base);
    return within(length, part * (base + unit),
                  base + (part == longer - 1 ? rest - part * unit : unit));
}

// The rows or the columns of a grid: whole units, shared out either in a balanced way or in blocks.
struct Axis {
    i64 length, parts;
    i64 unit = 1;
    std::optional<i64> block = {};

    Share operator[](i64 part) const {
        if (block)
            return blocks_of(*block, length, parts, part);
        const Share units = balanced_share(ceil_div(length, unit), parts, part);
        return within(length, units.first * unit, units.count * unit);
    }
};

// Only under dynamic threading may a grid shrink for the sake of its blocks.
Axis register_axis(i64 length, i64 parts, i64 unit, bool dynamic) {
    if (!dynamic && ceil_div(length, unit) < parts)
        unit = 1;
    return {length, std::min(parts, ceil_div(length, unit)), unit};
}

Axis even_axis(i64 length, i64 parts, bool dynamic, bool of_rows) {
    const i64 base = length / parts, last = base + length % parts;
    if (last <= base + 1)
        return {.length = length, .parts = parts, .block = base};
    if (!dynamic)
        return {length, parts};
    const i64 block = base + (of_rows && last > parts ? 2 : 1);
    return {.length = length, .parts = ceil_div(length, block), .block = block};
}

// A grid row shares the panels of A, a grid column those of B.
void join_teams(Plan& plan, bool idle, std::int32_t i, std::int32_t j) {
    const std::int32_t rows = plan.grid_rows, cols = plan.grid_cols;
    if (plan.work_mode == Plan::grid_teams) {
        plan.team = {.number = idle ? cols : j, .size = cols, .packers = cols, .slot = i};
        plan.column_team = {
            .number = idle ? cols : i, .size = rows, .packers = rows, .slot = rows + j};
        plan.slot_count = rows + cols;
    } else {
        plan.team.size = rows * cols;
        plan.team.slot = plan.column_team.slot = -1;
        plan.slot_count = 0;
    }
}

} // namespace

Share vorn::near_even_share(i64 length, i64 parts, i64 part) {
    return blocks_of(length / parts + (length % parts > 1), length, parts, part);
}

Share vorn::balanced_share(i64 length, i64 parts, i64 part) {
    const i64 base = length / parts, longer = length % parts;
    return within(length, part * base + std::min(part, longer), base + (part < longer));
}

Share vorn::slice(i64 length, i64 parts, i64 part, i64 unit) {
    const i64 size = round_up(ceil_div(length, parts), unit);
    return within(length, part * size, size);
}

void vorn_blas_gemm_s8u8s32_partition_1d(Matrix& matrix, const Plan& plan, const IntDesc& desc) {
    const auto share_of = [&](i64 length, i64 unit) {
        return plan.partition_kind == Plan::register_blocks
                   ? register_share(length, plan.team.size, plan.team.number, unit)
                   : near_even_share(length, plan.team.size, plan.team.number);
    };
    if (plan.partition_mode == Plan::by_rows) {
        const Share rows = share_of(matrix.rows, desc.blocking.m_r);
        matrix = matrix.block(rows.first, rows.count, 0, matrix.cols);
    } else if (plan.partition_mode == Plan::by_columns) {
        const Share cols = share_of(matrix.cols, desc.blocking.n_r);
        matrix = matrix.block(0, matrix.rows, cols.first, cols.count);
    }
}

void vorn_blas_gemm_s8u8s32_partition_2d(Matrix& a, Matrix& b, Matrix& c, Plan& plan,
                                         const IntDesc& desc) {
    const auto axis = [&](i64 length, i64 parts, i64 unit, bool of_rows) {
        return plan.partition_kind == Plan::register_blocks
                   ? register_axis(length, parts, unit, plan.dynamic)
                   : even_axis(length, parts, plan.dynamic, of_rows);
    };
    const Axis down = axis(c.rows, plan.grid_rows, desc.blocking.m_r, true);
    const Axis across = axis(c.cols, plan.grid_cols, desc.blocking.n_r, false);
    plan.grid_rows = std::int32_t(down.parts);
    plan.grid_cols = std::int32_t(across.parts);
    plan.tallest_share = down[0].count;

    const std::int32_t number = plan.team.number;
    const bool idle = number >= down.parts * across.parts;
    const bool along_rows = plan.partition_mode == Plan::grid_across;
    const std::int32_t i = along_rows ? number / plan.grid_cols : number % plan.grid_rows;
    const std::int32_t j = along_rows ? number % plan.grid_cols : number / plan.grid_rows;
    join_teams(plan, idle, i, j);

    const Share rows = idle ? Share{} : down[i], cols = idle ? Share{} : across[j];
    const i64 k = idle ? 0 : a.cols;
    a = a.block(rows.first, rows.count, 0, k);
    b = b.block(0, k, cols.first, cols.count);
    c = c.block(rows.first, rows.count, cols.first, cols.count);
}

void vorn::cut_to_share(Matrix& a, Matrix& b, Matrix& c, Plan& plan, const IntDesc& desc) {
    const std::int32_t mode = plan.partition_mode;
    if (mode == Plan::by_rows || mode == Plan::by_columns) {
        vorn_blas_gemm_s8u8s32_partition_1d(mode == Plan::by_rows ? a : b, plan, desc);
        vorn_blas_gemm_s8u8s32_partition_1d(c, plan, desc);
    } else if (mode == Plan::grid_down || mode == Plan::grid_across) {
        vorn_blas_gemm_s8u8s32_partition_2d(a, b, c, plan, desc);
    }
}
