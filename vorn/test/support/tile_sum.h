// The sum that a register tile forms for one element, as a scalar loop.
#pragma once

#include "support/doubles.h"

namespace vorn::test {

// Whole turns go round 1, 2 or 4 chains. These are added in pairs, and the other steps follow.
struct TileOrder {
    int chains = 1, turn = 1;
    bool fused = true;
};

// Row i of `a` times column j of `b`: all steps, or `count` of them from `first` on. The first
// chain continues `start`.
double tile_sum(const Stored& a, i64 i, const Stored& b, i64 j, TileOrder order = {}, i64 first = 0,
                i64 count = -1, double start = 0);

} // namespace vorn::test
