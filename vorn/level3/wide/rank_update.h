// DSYRK, DSYR2K and DGEMMT on panels: a product that goes into one triangle of C and neither reads
// nor writes the other. A block of C comes with an offset: its element (i, j) lies on the diagonal
// if j - i equals that.
#pragma once

#include "kernels/dgemm/wide/routines.h"
#include "level3/wide/blocks.h"
#include "level3/wide/structured_routines.h"

namespace vorn::wide {

// The rows of column j that belong to the triangle.
inline Range rows_in_triangle(bool upper, i64 rows, i64 j, i64 offset) {
    return upper ? from_to(0, std::clamp<i64>(j - offset + 1, 0, rows))
                 : from_to(std::clamp<i64>(j - offset, 0, rows), rows);
}

// `Kernels` has the register block and the packed kernels `b0` and `b1`. Only the tiles that the
// diagonal crosses take the way through the stack.
template <class Kernels, bool Upper, bool Add>
void update_triangle(i64 m, i64 n, i64 k, const double* a, const double* b, double* c, i64 ldc,
                     i64 offset) {
    constexpr i64 m_r = Kernels::m_r, n_r = Kernels::n_r;
    // The whole strips that hold these of `count` lines.
    const auto strips_of = [](i64 first, i64 end, i64 strip, i64 count) {
        return from_to(std::min(std::max<i64>(first, 0) / strip * strip, count),
                       std::min(round_up(std::max<i64>(end, 0), strip), count));
    };
    const auto update_whole = [&](Range rows, Range cols) {
        if (rows.count > 0 && cols.count > 0)
            (Add ? Kernels::b1 : Kernels::b0)(&rows.count, &cols.count, &k, nullptr,
                                              a + rows.first * k, b + cols.first * k,
                                              c + rows.first + cols.first * ldc, ldc);
    };
    const auto update_crossed = [&](Range rows, Range cols) {
        double tile[Kernels::m_r * Kernels::n_r];
        Kernels::b0(&rows.count, &cols.count, &k, nullptr, a + rows.first * k, b + cols.first * k,
                    tile, rows.count);
        for (i64 j = cols.first; j < cols.end(); ++j) {
            const Range kept = rows_in_triangle(Upper, rows.count, j, offset + rows.first);
            const double* const sums = tile + (j - cols.first) * rows.count;
            double* const column = c + rows.first + j * ldc;
            for (i64 i = kept.first, end = kept.end(); i < end; ++i)
                column[i] = Add ? column[i] + sums[i] : sums[i];
        }
    };

    const Range crossed_rows = strips_of(-offset, n - offset, m_r, m);
    for_blocks(crossed_rows, m_r, [&](Range rows) {
        const Range band = strips_of(offset + rows.first, offset + rows.end(), n_r, n);
        for_blocks(band, n_r, [&](Range cols) { update_crossed(rows, cols); });
        update_whole(rows, Upper ? from_to(band.end(), n) : from_to(0, band.first));
    });
    update_whole(Upper ? from_to(0, crossed_rows.first) : from_to(crossed_rows.end(), m), {0, n});
}

// The triangle is the upper one if C's flags say so.
void scale_triangle(DgemmScale* scale, const Matrix& c, const double* beta, i64 offset);

// Both give 0, or NO_BUFFER after they have left in `params` the beta that is still to be applied.

// Unlike the other drivers it allocates and releases the caller's plan itself, not a copy.
std::int32_t rank_update(Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                         const i64* offset, Plan* plan, MakePlan* make_plan, const Desc& desc);

// The plan is allocated, and its A panel holds all of alpha * op(A). A product deeper than the
// plan's k block counts as one without a buffer.
std::int32_t rank_update_prepacked(Params& params, const Matrix& a, const Matrix& b,
                                   const Matrix& c, const i64* offset, const Plan& plan,
                                   const Desc& desc);

} // namespace vorn::wide

#define VORN_TRIANGLE_UPDATE(name, Kernels, upper, add)                                            \
    void name(const i64* m, const i64* n, const i64* k, const double* a, const double* b,          \
              double* c, const i64* ldc, const i64* offset) {                                      \
        update_triangle<Kernels, upper, add>(*m, *n, *k, a, b, c, *ldc, *offset);                  \
    }

#define VORN_TRIANGLE_KERNEL_CALL(name, b0, b1)                                                    \
    void name(const double*, const Matrix& a_panel, const Matrix& b_panel, const double* beta,     \
              const Matrix& c, const i64* offset) {                                                \
        (*beta == 0 ? b0 : b1)(&c.rows, &c.cols, &a_panel.rows, data_of(a_panel),                  \
                               data_of(b_panel), data_of(c), &c.ld, offset);                       \
    }
