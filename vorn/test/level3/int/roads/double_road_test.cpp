#include "level3/int/double_road.h"

#include "level3/int/dispatchers.h"
#include "small_team.h"
#include "support/integers.h"
#include "support/process.h"

#include <string>

using namespace vorn;
using namespace vorn::test;

namespace {

// Every element of C is to become `value`.
template <class Types>
void expect_everywhere(std::int32_t value, const Integers<Types>& x, const auto& routine,
                       auto... more) {
    x.call(routine, more...);
    EXPECT_TRUE(x.c_is(typename Integers<Types>::Cells(x.cells().size(), value)));
}

void expect_rounding_and_saturation() {
    offer_threads(3);
    // 0.5 * -129 * 256 + 2 * 3 + 7
    Integers<S8U8> bytes({200, 200, 1}, {.ao = -1, .bo = 1, .alpha = 0.5, .beta = 2, .gap = 0});
    bytes.fill(-128, 255, 3, 7);
    expect_everywhere(-16499, bytes, vorn_blas_gemm_s8u8s32_v1, 1, 1, 1);
    bytes.fill(-128, 255, 3, 7);
    expect_everywhere(-16499, bytes, vorn_blas_gemm_s8u8s32_direct);

    Integers<S16S16> words({200, 200, 4}, {.gap = 0});
    words.fill(32767, -32768, 3, 0);
    expect_everywhere(INT32_MIN, words, vorn_blas_gemm_s16s16s32_v1, 1, 1, 1);
    words.fill(-32768, -32768, 3, 0);
    expect_everywhere(INT32_MAX, words, vorn_blas_gemm_s16s16s32_direct);
}

template <class Types>
void expect_serial_products(Xgemm<Types>* dispatcher, const std::string& reported_name) {
    for (const IntShape shape : {IntShape{35, 23, 70}, {3, 4, 0}, {3, 0, 4}})
        for (const IntArguments& arguments : some_int_arguments()) {
            const Integers<Types> x(shape, arguments);
            const auto expected = x.plain_product();
            testing::internal::CaptureStdout();
            x.call(dispatcher, 1, 1, 1);
            EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
            EXPECT_TRUE(x.c_is(expected)) << shape << " " << arguments;
        }

    const Integers<Types> x({35, 23, 70});
    const auto before = x.cells();
    for (const int panel : {1, 2, 3}) {
        const MemoryWatch watch(refuse_nth(panel));
        testing::internal::CaptureStdout();
        x.call(dispatcher, 1, 1, 1);
        EXPECT_EQ(testing::internal::GetCapturedStdout(),
                  "\nKavro VORN INTERNAL ERROR: Not enough work memory in function " +
                      reported_name + "\n");
        EXPECT_TRUE(x.c_is(before));
        EXPECT_EQ(watch.outstanding(), 0);
    }
}

} // namespace

TEST(DoubleRoad, RoundsAndSaturatesWithAnyMemory) {
    VORN_FORCE(setup::REPRO_SSE2);
    expect_rounding_and_saturation();
    for (const int panel : {1, 2, 3}) {
        // In bytes: A and B of the 8-bit product, then of the 16-bit one, and C of both.
        const std::size_t a = 264 * 8, b = 72 * 200 * 8, c = 264 * 200 * 8;
        const MemoryWatch watch([&](const Request& request) {
            return panel == 1 ? request.size == a || request.size == 4 * a
                              : request.size == (panel == 2 ? b : c);
        });
        expect_rounding_and_saturation();
        EXPECT_EQ(watch.refused(), 2);
        EXPECT_EQ(watch.outstanding(), 0);
    }
}

TEST(DoubleRoad, ASmallerTeamComputesAll) {
    VORN_FORCE(setup::REPRO_SSE2);
    with_two_threads_at_most(expect_rounding_and_saturation);
}

TEST(DoubleRoad, ChoosesItsGrids) {
    EXPECT_EQ(conversion_grid(8, 1000, 49), (Grid{8, 1}));
    EXPECT_EQ(conversion_grid(8, 120, 100), (Grid{2, 2}));
    EXPECT_EQ(conversion_grid(8, 1000, 1000), (Grid{1, 8}));

    EXPECT_EQ(product_grid(8, -1, 100, 21), (Grid{1, 5}));
    EXPECT_EQ(product_grid(8, -1, 1000, 1000), (Grid{1, 8}));
    EXPECT_EQ(product_grid(8, -1, 1000, 400), (Grid{2, 4}));
    EXPECT_EQ(product_grid(8, -1, 1000, 2000), (Grid{4, 2}));
    EXPECT_EQ(product_grid(8, 3, 1000, 1000), (Grid{3, 2}));
}

using ViaDouble = OnPath;

TEST_P(ViaDouble, ComputesOrReportsTheRefusedPanel) {
    const std::string prefix = GetParam().path == path::AVX512_ZEP ? "X" : "";
    expect_serial_products<S8U8>(vorn_blas_xgemm_s8u8s32, prefix + "GEMM_S8U8S32");
    expect_serial_products<S16S16>(vorn_blas_xgemm_s16s16s32, prefix + "GEMM_S16S16S32");
}

INSTANTIATE_TEST_SUITE_P(All, ViaDouble,
                         testing::Values(setup::ZEP, setup::SSSE3, setup::GENERIC,
                                         setup::REPRO_SSE2),
                         SetupName());
