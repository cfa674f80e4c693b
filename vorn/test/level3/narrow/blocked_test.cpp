#include "fixture.h"
#include "level3/narrow/slots.h"

namespace vorn::test {
namespace {

using namespace narrow;
using namespace narrow::strategy;

struct Row {
    PathSetup setup;
    const Path& path;
    std::int32_t index;
    std::vector<std::int32_t> codes;

    friend void PrintTo(const Row& row, std::ostream* out) { *out << row.setup.name; }
};

constexpr PathSetup SSE42_PLAIN{"sse42", 3, Target::sse42, feature::SSE4_2, "SSE4_2",
                                nullptr, 0, feature::AES},
    SSE42_AES{"sse42_aes", 3, Target::sse42, feature::SSE4_2, "SSE4_2", nullptr, feature::AES};

const Row ROWS[] = {{setup::AVX, PATH_4, 0, {CHOOSE, PACK_B, KEEP_A}},
                    {SSE42_PLAIN, PATH_3, 0, {CHOOSE, PACK_B, B_IN_PLACE}},
                    {SSE42_AES, PATH_3, 1, {CHOOSE, PACK_B, B_IN_PLACE}},
                    {setup::SSSE3, PATH_2, 0, {CHOOSE, PACK_B, B_IN_PLACE}},
                    {SSE41, PATH_2, 1, {CHOOSE, PACK_B, B_IN_PLACE}}};

class NarrowRow : public testing::TestWithParam<Row> {
protected:
    void SetUp() override { force(row.setup); }

    const Row& row = GetParam();
};

TEST_P(NarrowRow, TakesTheRowOfTheProcessor) {
    const vorn_dgemm_block_desc desc = fresh_desc(row.path);
    EXPECT_EQ(desc.record_index, row.index);
    EXPECT_EQ(desc.kernel == vorn_blas_ssse3_dgemm_kernel_call_sse41,
              &row.path == &PATH_2 && row.index == 1);
}

TEST_P(NarrowRow, HasATinyRoutineForEachDepthUpToTen) {
    for (i64 k = 1; k <= 11; ++k) {
        const Case product("NT", {7, 3, k}, -2, 1);
        const Stored c = product.result_of(row.path.tiny);
        EXPECT_TRUE(k <= 10 ? product.is_exact(c) : same_bits(c, product.c));
    }
}

// With small blocks, so that every loop has several turns and a short last one.
TEST_P(NarrowRow, IsExactInEachLoopNest) {
    const std::pair<double, double> factors[] = {{1, 0},     {-2, 1}, {1, 2},
                                                 {-2, -0.0}, {0, 0},  {0, 2}};
    i64 turn = 0;
    for (const std::int32_t code : row.codes)
        for (const Shape blocks : {Shape{}, {16, 16, 12}})
            for (const Shape shape :
                 {Shape{39, 39, 30}, {13, 6, 5}, {9, 9, 1}, {1, 9, 9}, {8, 8, 0}})
                for (const char* letters : {"NN", "nO", "Tn", "cT"})
                    for (const auto& [alpha, beta] : factors) {
                        const Case product(letters, shape, alpha, beta, small_integers,
                                           {++turn % 5});
                        vorn_dgemm_block_desc desc = fresh_desc(row.path);
                        desc.m_block = blocks.m, desc.n_block = blocks.n, desc.k_block = blocks.k;
                        const MemoryWatch watch;
                        Stored c = product.c;
                        ASSERT_EQ(product.onto(c).give_to(row.path.blocked, code, &desc), 0);
                        ASSERT_TRUE(product.is_exact(c)) << ", code " << code;
                        ASSERT_EQ(watch.outstanding(), 0);
                    }
}

TEST_P(NarrowRow, RefusesOtherLoopNests) {
    const Case product("NN", {16, 16, 16}, 1, 2);
    for (const std::int32_t code : {B_IN_PLACE, KEEP_A, 3, 6, 8, 256, -1}) {
        if (std::ranges::count(row.codes, code))
            continue;
        vorn_dgemm_block_desc desc = fresh_desc(row.path);
        Stored c = product.c;
        EXPECT_EQ(product.onto(c).give_to(row.path.blocked, code, &desc), 1) << code;
        EXPECT_TRUE(same_bits(c, product.c)) << code;
    }
}

INSTANTIATE_TEST_SUITE_P(All, NarrowRow, testing::ValuesIn(ROWS),
                         testing::PrintToStringParamName());

TEST(NarrowStrategy, PacksBOnPath2OnlyBeyondFourMebibytes) {
    start_afresh();
    const struct {
        const Path& path;
        i64 n, k;
        std::int32_t code;
    } cases[] = {{PATH_4, 8, 8, KEEP_A},           {PATH_3, 8, 8, PACK_B},
                 {PATH_2, 2048, 1000, B_IN_PLACE}, {PATH_2, 2049, 1000, PACK_B},
                 {PATH_2, 5000, 100, B_IN_PLACE},  {PATH_2, 90000, 50, B_IN_PLACE}};
    for (const auto& [path, n, k, code] : cases) {
        const Product product{'N', 'N', 8, n, k};
        vorn_dgemm_block_desc desc = fresh_desc(path);
        desc.block_sizes(&product.m, &n, &k, &desc);
        EXPECT_EQ(product.give_to(path.strategy, &desc), code) << n << " x " << k;
    }
}

} // namespace
} // namespace vorn::test
