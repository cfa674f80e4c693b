// Which routine takes a double-precision product. Packing pays only for large shapes; where that
// begins is each code path's own tuning.
#pragma once

#include "kernels/index.h"

namespace vorn::wide {

enum class Road {
    none,
    scaling, // C := beta * C is all
    tn_dot,  // the kernels of skinny.h
    two_columns,
    six_by_six,
    small,
    unpacked, // blocks of the caller's arrays, through the kernel table
    packed,
};

struct Call {
    char transa, transb;
    i64 m, n, k;
    double alpha = 1, beta = 1;
    bool strict = false; // each element's bits mustn't depend on m and n
};

// A transposed A with fewer rows, times a plain B, isn't worth packing.
constexpr i64 FEWEST_PACKED_ROWS = 8;

Road road_on_path_7(const Call& call);
Road road_on_path_6(const Call& call);
Road road_on_path_5(const Call& call);

} // namespace vorn::wide
