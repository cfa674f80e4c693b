// How the packed operations name and walk the blocks of their matrices and panels.
#pragma once

#include "level3/records.h"

#include <algorithm>

namespace vorn::wide {

// The scalar of a slot that is to scale nothing.
inline constexpr double ONE = 1;

struct Range {
    i64 first, count;

    i64 end() const { return first + count; }
    // The same lines, counted from the first of `whole`.
    Range in(Range whole) const { return {first - whole.first, count}; }
};

inline Range from_to(i64 first, i64 end) {
    return {first, end - first};
}

// Backward, the same blocks come in the opposite order: the short one first.
template <class Visit>
void for_blocks(Range whole, i64 block, bool forward, Visit visit) {
    const i64 blocks = whole.count < 1 ? 0 : ceil_div(whole.count, block);
    for (i64 i = 0; i < blocks; ++i) {
        const i64 done = (forward ? i : blocks - 1 - i) * block;
        visit(Range{whole.first + done, std::min(block, whole.count - done)});
    }
}

template <class Visit>
void for_blocks(Range whole, i64 block, Visit visit) {
    for_blocks(whole, block, true, visit);
}

inline Matrix part(const Matrix& matrix, Range rows, Range cols) {
    return matrix.block(rows.first, rows.count, cols.first, cols.count);
}

// The strips of a panel lie as close as its present depth lets them.
inline Matrix lines_of(Matrix panel, i64 depth, Range lines) {
    panel.rows = depth;
    return part(panel, {0, depth}, lines);
}

inline double* data_of(const Matrix& matrix) {
    return static_cast<double*>(matrix.data);
}

} // namespace vorn::wide
