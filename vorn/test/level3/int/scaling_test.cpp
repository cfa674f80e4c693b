#include "level3/int/blocks.h"
#include "level3/int/forms.h"
#include "level3/int/kernel_call.h"
#include "level3/int/partials.h"

using namespace vorn;
using namespace vorn::test;

namespace {

using Cells = std::vector<std::int32_t>;
constexpr std::int32_t MAX = INT32_MAX, MIN = INT32_MIN;

using Roundings = OnForm;

// One element, whose product is 100.
TEST_P(Roundings, DifferBetweenTheRoads) {
    // The last case's beta * c lies 2^-24 below a half. Rounded to 53 bits it is that half.
    const std::int32_t near_half = GetParam().path >= 5 ? 343932808 : 343932809;
    const struct {
        float alpha, beta;
        std::int32_t c, co, blocked, unpacked;
    } cases[] = {
        {-0.125f, 0, 9, 0, -13, -13},
        {0.125f, 0, 9, -20, 13 - 20, -8},           // co comes after the rounding, or before it
        {3e7f, 0, 9, 1, MIN, MAX},                  // likewise the saturation
        {1, 1, MAX, 0, MIN + 99, MAX},              // the kernels wrap
        {0, 2, (1 << 24) + 1, 0, 1 << 25, 1 << 25}, // the update has single precision
        {0, 1, (1 << 24) + 1, MAX, MIN + (1 << 24), MIN + (1 << 24)},
        {0, 0.5, -3, 0, -2, -2},
        {0, -4, 2000000000, 0, MIN, MIN},
        {0, NAN, 5, 1, MIN + 1, MIN + 1},
        {-0x1p24f, 0x1.fffffep-1f, 2021654529, 0, near_half, near_half},
    };
    with_types([&]<class Types>(Types) {
        for (const auto& each : cases)
            for (const bool has_memory : {true, false}) {
                const MemoryWatch watch(has_memory ? refuse_none() : refuse_all());
                Integers<Types> x({1, 1, 1}, {.alpha = each.alpha, .beta = each.beta});
                x.fill(1, 100, each.c, each.co);
                run_serially(describe(x.product, Params::serial));
                EXPECT_EQ(x.c(0, 0), has_memory ? each.blocked : each.unpacked)
                    << "alpha " << each.alpha << ", beta " << each.beta;
            }
    });
}

INSTANTIATE_TEST_SUITE_P(All, Roundings, testing::ValuesIn(native_forms()), SetupName());

TEST(Staging, NegatesAsAnInteger) {
    Cells staged{MIN, 7}, c{1, 1};
    merge_staged({.alpha = -1}, describe("N", 2, 1, staged.data(), 4, 2),
                 describe("N", 2, 1, c.data(), 4, 2), Rounding::fused);
    EXPECT_EQ(c, (Cells{MIN, -7}));
}

// A saturating kernel's result depends on it, and the speed of all.
TEST(OffsetTerms, NeedAsFewAndAsShortVectorsAsPossible) {
    const struct {
        std::int32_t ao, bo, kind, co;
        i64 m, n;
        bool row, column;
    } cases[] = {
        {0, 0, Params::fixed, 0, 4, 4, false, false},
        {0, 0, Params::no_offset, 7, 4, 4, false, false},
        {0, 0, Params::fixed, 7, 5, 4, false, true},
        {0, 0, Params::fixed, 7, 4, 4, true, false},
        {2, 0, Params::fixed, 7, 1, 4, false, true},
        {0, 3, Params::fixed, 7, 4, 1, true, false},
        {0, 0, Params::per_row, 0, 4, 1, true, false},
        {0, 3, Params::per_column, 0, 4, 4, true, true},
    };
    std::int32_t sums[5] = {};
    for (const auto& x : cases) {
        const Matrix panel{.rows = 9, .sums = sums}, c{.rows = x.m, .cols = x.n, .offset = &x.co};
        const OffsetTerms terms(x.ao, x.bo, panel, panel, c, x.kind);
        EXPECT_EQ(std::pair(terms.need_row_vector(), terms.need_column_vector()),
                  std::pair(x.row, x.column))
            << "case " << &x - cases;
    }
}

TEST(Blocks, AreAddedAndCopiedWithinATriangle) {
    const struct {
        std::int32_t x_flags, y_flags;
        Cells added, copied;
    } cases[] = {
        {0, 0, {11, 22, 30, 43, 54, 60, 75, MIN}, {1, 2, 30, 3, 4, 60, 5, 1}},
        {Matrix::lower, 0, {11, 22, 30, 40, 54, 60, 70, MAX}, {1, 2, 30, 40, 4, 60, 70, MAX}},
        {Matrix::lower,
         Matrix::upper,
         {11, 20, 30, 43, 54, 60, 75, MIN},
         {1, 20, 30, 3, 4, 60, 5, 1}},
    };
    for (const auto& each : cases) {
        Cells x{1, 2, 3, 4, 5, 1}, added{10, 20, 30, 40, 50, 60, 70, MAX}, copied = added;
        const auto matrix = [](Cells& cells, i64 ld, std::int32_t flags) {
            return Matrix{.data = cells.data(), .rows = 2, .cols = 3, .ld = ld, .flags = flags};
        };
        vorn_blas_gemm_s8u8s32_add_block(matrix(x, 2, each.x_flags),
                                         matrix(added, 3, each.y_flags));
        vorn_blas_gemm_s8u8s32_copy_block(matrix(x, 2, each.x_flags),
                                          matrix(copied, 3, each.y_flags));
        EXPECT_EQ(added, each.added);
        EXPECT_EQ(copied, each.copied);
    }
}

TEST(Partials, AreAddedToAScaledC) {
    // Two matrices of 2 x 2, 5 apart; only column 1 is asked for.
    const Cells partials{99, 99, 1, -2, 99, 99, 99, 3, 1};
    const std::pair<float, Cells> cases[] = {{1, {8, 8, 8, -11, MAX - 1}},
                                             {0, {8, 8, 8, 4, -1}},
                                             {0.5, {8, 8, 8, -3, 1 << 30}},
                                             {2, {8, 8, 8, -26, MAX}},
                                             {NAN, {8, 8, 8, MIN, MIN}}};
    for (auto* sum :
         {vorn_blas_gemm_s8u8s32_sum_partials_scaled, vorn_blas_gemm_s16s16s32_sum_partials_scaled})
        for (const auto& [beta, expected] : cases) {
            Cells c{8, 8, 8, -15, MAX};
            sum(2, 0, 1, 2, 'N', &beta, c.data(), 3, partials.data(), 2, 5, 2);
            EXPECT_EQ(c, expected) << beta;
        }
}

} // namespace
