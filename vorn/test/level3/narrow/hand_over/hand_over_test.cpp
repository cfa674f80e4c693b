// A program of its own: it stands in for the kernel with FMA4.
#include "../fixture.h"
#include "models/zen.h"

namespace {
int fma4_calls = 0;
} // namespace

void vorn_blas_generic_dgemm_kernel_zen_fma4(const vorn::narrow::ZenBlock* block) {
    ++fma4_calls;
    vorn::test::model_kernel_zen_fma4(block);
}

namespace vorn::test {
namespace {

// The buffer tells the driver: its bytes for 25 x 7 x 40.
constexpr std::size_t PLAIN = (512 + 24 + 7) * 128 * 8 + 18176, ZEN = (36 + 7) * 128 * 8 + 16896,
                      FAM10H = (28 + 8 + 7) * 128 * 8 + 21760;

struct HandOver {
    const char* name;
    Features added;
    std::size_t buffer;
    bool fma4 = false;
    int path = path::GENERIC;
    const char* repro = nullptr;

    friend void PrintTo(const HandOver& row, std::ostream* out) { *out << row.name; }
};

constexpr Features FMA4 = feature::AVX | feature::FMA4, AVX2 = feature::AVX2,
                   SSE4A = feature::SSE4A;

const HandOver HAND_OVERS[] = {
    {"no_family", 0, PLAIN},
    {"family_10h", SSE4A, FAM10H},
    {"fma4", FMA4, ZEN, true},
    {"avx2", AVX2, ZEN},
    {"avx2_before_fma4", AVX2 | FMA4, ZEN},
    {"family_10h_first", SSE4A | AVX2, FAM10H},
    {"automatic_branch", AVX2, ZEN, false, path::GENERIC, "AUTO"},
    {"fixed_branch", SSE4A | AVX2 | FMA4, PLAIN, false, path::GENERIC, "SSE2"},
    {"other_path", SSE4A | AVX2 | FMA4, PLAIN, false, path::SSSE3}};

using GenericHandOver = testing::TestWithParam<HandOver>;

TEST_P(GenericHandOver, ReachesTheFamilysDriverAndKernel) {
    const HandOver& row = GetParam();
    if (!processor().has(setup::HAS_AVX2))
        GTEST_SKIP() << "this processor can't run the kernels of all families";
    PathSetup setup = setup::GENERIC;
    if (row.repro)
        setup.repro = row.repro, setup.target = Target::repro;
    VORN_FORCE(setup);
    processor().features |= row.added;
    pretend_path(row.path);

    // At these addresses the last row and columns tell the generic routines from their twins.
    const Case product("TN", {25, 7, 40}, 0.3, 0.7, random_reals, {2, {16, 8}});
    const std::string family = row.buffer == ZEN ? "_zen" : row.buffer == FAM10H ? "_fam10h" : "";
    for (const std::string twin : {"generic", "repro"}) {
        SCOPED_TRACE(twin);
        const MemoryWatch watch;
        fma4_calls = 0;
        const Stored c = product.result_of(driver_named(twin).xdgemm);
        EXPECT_EQ(watch.sizes().at(0), row.buffer);
        EXPECT_EQ(fma4_calls, row.fma4);
        EXPECT_TRUE(same_bits(c, product.result_of(driver_named(twin + family).xdgemm)));

        const Case integers("NT", {25, 7, 40}, -2, 2);
        EXPECT_TRUE(integers.is_exact(integers.result_of(driver_named(twin).xdgemm)));
    }
}

INSTANTIATE_TEST_SUITE_P(All, GenericHandOver, testing::ValuesIn(HAND_OVERS),
                         testing::PrintToStringParamName());

} // namespace
} // namespace vorn::test
