#include "level3/int/dispatchers.h"
#include "support/integers.h"
#include "support/process.h"

using namespace vorn;
using namespace vorn::test;

namespace {

// alpha * sum - alpha * sum, where that product needs 54 bits. Only a fused step leaves anything:
// the error of the other product's rounding.
template <class Types>
bool fuses(Xgemm<Types>* routine) {
    constexpr float ALPHA = (1 << 24) - 1;
    constexpr int K = 5571, SUM = (127 + 126) * (255 + 126) * K;
    Integers<Types> x({1, 1, K}, {.ao = 126, .bo = 126, .alpha = ALPHA, .beta = ALPHA, .gap = 0});
    x.fill(127, 255, -SUM, 0);
    x.call(routine, 1, 1, 1);
    EXPECT_LE(std::abs(x.cells()[0]), 1);
    return x.cells()[0] != 0;
}

} // namespace

using FusedRounding = OnPath;

TEST_P(FusedRounding, IsOnlyThatOfBytesOnPath6) {
    EXPECT_EQ(fuses<S8U8>(vorn_blas_xgemm_s8u8s32), GetParam().path == path::AVX512_ZEP);
    EXPECT_FALSE(fuses<S16S16>(vorn_blas_xgemm_s16s16s32));
}

INSTANTIATE_TEST_SUITE_P(All, FusedRounding,
                         testing::Values(setup::ZEP, setup::SSSE3, setup::GENERIC,
                                         setup::REPRO_SSE2),
                         SetupName());
