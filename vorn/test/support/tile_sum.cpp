#include "support/tile_sum.h"

#include <cmath>

namespace vorn::test {

double tile_sum(const Stored& a, i64 i, const Stored& b, i64 j, TileOrder order, i64 first,
                i64 count, double start) {
    const i64 k = count < 0 ? a.cols : count;
    const auto step = [&](double& sum, i64 p) {
        const double x = a(i, first + p), y = b(first + p, j);
        sum = order.fused ? std::fma(x, y, sum) : sum + x * y;
    };
    double chains[4] = {start};
    i64 p = 0;
    for (; p < k / order.turn * order.turn; ++p)
        step(chains[p % order.chains], p);
    const bool split = order.chains > 1 && p > 0;
    double sum = split ? (chains[0] + chains[1]) + (chains[2] + chains[3]) : chains[0];
    for (; p < k; ++p)
        step(sum, p);
    return sum;
}

} // namespace vorn::test
