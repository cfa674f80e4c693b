// The double-precision product of code paths 4, 3 and 2: one body, and a table for each path.
#pragma once

#include "level3/narrow/product.h"
#include "level3/narrow/routines.h"

namespace vorn::narrow {

struct Path {
    const vorn_dgemm_block_row& row; // any of its rows: they have the same register block
    bool keeps_beta_zero;            // the kernels overwrite C; otherwise it is cleared first
    SetDesc *desc_clear, *desc_init;
    DgemmScale* scale_c;
    Dgemm *tiny, *direct, *small; // `direct` may be null
    Strategy* strategy;
    Blocked* blocked;
    Release* release;
};

extern const Path PATH_4, PATH_3, PATH_2;

// The most rows, columns and steps of a tiny product.
constexpr int TINY = 10;

enum class Road {
    none,
    direct,
    tiny,
    scaling, // C := beta * C is all
    small,
    blocked,
};

// Reads no array.
Road road_of(const Path& path, const Product& product);

void multiply(const Path& path, Product product);

// The body of a Blocked.
std::int32_t multiply_blocks(const Path& path, Product product, std::int32_t code,
                             vorn_dgemm_block_desc& desc);

} // namespace vorn::narrow
