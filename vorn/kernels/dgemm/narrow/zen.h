// The generic path's packed product for processors with AVX and either kind of fused multiply-add.
// Each kind has a source of its own, and so have the copies, which serve both.
#pragma once

#include "kernels/dgemm/narrow/by_columns.h"

namespace vorn {
namespace {

template <class Vectors>
struct Zen : ByColumns {
    using S = Vectors;
    using StripsOfA = Whole<DenseStrips<12>, 12>;
    using StripsOfB = Whole<DenseStrips<4>, 4>;
    static constexpr int k_r = 2;
    static constexpr Order order = one_fused_chain;

    static constexpr Schedule schedule(int) {
        return {.group = 2, .a = {384}, .b = {128}, .c_before = {96, Fetch::write}};
    }
};

template <class S>
void zen_kernel(const narrow::ZenBlock& block) {
    using K = Zen<S>;
    const ColumnKernel<K, typename K::StripsOfA, FromC> kernel{
        {}, block.m, round_up(block.k, K::k_r), block.a, block.c, block.ldc, {}};
    kernel.with_panel(block.n, block.b);
}

} // namespace
} // namespace vorn
