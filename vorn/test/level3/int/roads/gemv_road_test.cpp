#include "level3/int/gemv_road.h"

#include "level3/int/driver.h"
#include "small_team.h"
#include "support/integers.h"
#include "support/process.h"

using namespace vorn;
using namespace vorn::test;

namespace {

// Split by rows, by depth, and both ways. The vector lies apart, so it is copied first.
void expect_split_products() {
    offer_threads(8);
    for (const auto& [lines, k] : {std::pair<i64, i64>{10000, 100}, {64, 20000}, {131, 10000}})
        for (const float beta : {0, 1}) {
            const Integers<S8U8> column({lines, 1, k},
                                        {.transa = 'T', .transb = 'T', .beta = beta, .gap = 28}),
                row({1, lines, k}, {.beta = beta, .gap = 28});
            for (const Integers<S8U8>* x : {&column, &row}) {
                x->co()[0] = 0;
                const auto expected = x->plain_product();
                x->call(vorn_blas_gemm_s8u8s32_internal, 1, 1, 1);
                EXPECT_TRUE(x->c_is(expected)) << lines << " x " << k << ", beta " << beta;
            }
        }
}

} // namespace

TEST(GemvRoad, CutsRowsFirstAndThenTheDepth) {
    EXPECT_EQ(gemv_blocks(path::AVX512, 8, 256, 512, 512).threads(), 1);
    EXPECT_EQ(gemv_blocks(path::AVX512, 8, 10000, 100, 128), (GemvBlocks{8, 1264, 1, 128}));
    EXPECT_EQ(gemv_blocks(path::AVX512, 8, 10000, 100, 100), (GemvBlocks{8, 1280, 1, 128}));
    EXPECT_EQ(gemv_blocks(path::AVX2, 8, 64, 20000, 20032), (GemvBlocks{1, 64, 6, 3360}));
}

using GemvRoadOnPath = OnPath;
INSTANTIATE_TEST_SUITE_P(Wide, GemvRoadOnPath, testing::Values(setup::AVX512, setup::AVX2),
                         SetupName());

TEST_P(GemvRoadOnPath, SplitProductsEqualThePlainLoopWithAnyMemory) {
    {
        const MemoryWatch watch;
        expect_split_products();
        EXPECT_EQ(std::ranges::count(watch.sizes(), 5 * 64 * sizeof(std::int32_t)), 4);
        EXPECT_EQ(watch.outstanding(), 0);
    }
    const auto partial_sums = [](const Request& request) {
        return request.size != 100 && request.size % 10000 != 0;
    };
    for (const Refusal& refusal : {refuse_all(), Refusal(partial_sums)}) {
        const MemoryWatch watch(refusal);
        expect_split_products();
        EXPECT_GT(watch.refused(), 0);
        EXPECT_EQ(watch.outstanding(), 0);
    }
}

TEST(GemvRoad, ASmallerTeamComputesAll) {
    VORN_FORCE(setup::SSE42);
    with_two_threads_at_most(expect_split_products);
}
