// An 8-bit product whose C is one row or one column, on as many threads as it is worth.
#pragma once

#include "level3/int/paths.h"

// As the paths' routines, but x may have any increment. alpha is 1, beta 0 or 1. Memory that is
// refused only slows it down.
vorn::Xgemv vorn_blas_gemv_s8u8s32;

namespace vorn {

// One thread for each block. The last block in either direction takes what is left.
struct GemvBlocks {
    int row_blocks = 1;
    i64 rows = 0;
    int inner_blocks = 1;
    i64 depth = 0;

    int threads() const { return row_blocks * inner_blocks; }
    bool operator==(const GemvBlocks&) const = default;
};

// For m lines of k bytes that lie ld apart; m is at least 1.
GemvBlocks gemv_blocks(int path, int offered, i64 m, i64 k, i64 ld);

} // namespace vorn
