#include "level3/int/forms.h"

using namespace vorn;
using namespace vorn::test;

namespace {

void expect_the_plain_product(IntShape shape, const std::vector<IntArguments>& arguments) {
    with_types([&]<class Types>(Types) {
        for (const IntArguments& each : arguments) {
            Integers<Types> x(shape, each);
            const auto expected = x.plain_product();
            run_serially(describe(x.product, Params::serial));
            ASSERT_TRUE(x.c_is(expected));
        }
    });
}

using SerialProduct = OnForm;

TEST_P(SerialProduct, EqualsThePlainLoopForAllArguments) {
    for (const IntShape shape : {IntShape{51, 45, 67}, {1, 1, 1}, {5, 3, 0}})
        expect_the_plain_product(shape, all_int_arguments());
}

TEST_P(SerialProduct, CrossesEachBlockAloneAndThenTwoAtOnce) {
    const Work most = GetParam().work_for({99999, 99999, 99999}, GetParam().serial_blocking());
    const i64 m = most.mb + 53, n = most.nb + 19, k = 2 * most.kb + 13;
    for (const IntShape shape :
         {IntShape{m, 3, 5}, {53, n, 49}, {53, 11, k}, {m, 31, 3}, {53, n, k}})
        expect_the_plain_product(shape, some_int_arguments());
}

TEST_P(SerialProduct, NeedsNoMemoryToBeRight) {
    with_types([]<class Types>(Types) {
        for (const IntArguments& arguments : some_int_arguments()) {
            Integers<Types> x({51, 45, 35}, arguments);
            const Operands operands = describe(x.product, Params::serial);
            EXPECT_EQ(refuse_each_request(x, [&] { run_serially(operands); }),
                      arguments.alpha == 0            ? 0
                      : operands.params.is_unscaled() ? 1
                                                      : 2);
        }
    });
}

TEST_P(SerialProduct, LeavesAWorkRecordThatWasHandedIn) {
    with_types([]<class Types>(Types) {
        Integers<Types> x({51, 45, 300}, {.ao = 3, .bo = -1});
        const auto [params, a, b, c] = describe(x.product, Params::serial);
        IntDesc desc;
        bind_form(params, a, b, c, GetParam().serial_blocking(), desc);
        Work small; // its blocks are smaller than the product
        GetParam().init_copy(a.block(0, 1, 0, 1), b, desc.blocking, small);
        EXPECT_EQ(refuse_each_request(x, [&] { desc.driver(params, a, b, c, &small, desc); }), 1);
    });
}

INSTANTIATE_TEST_SUITE_P(All, SerialProduct, testing::ValuesIn(native_forms()), SetupName());

// Each path's own routines, with the form that the library chooses.

struct Choice {
    PathSetup setup;
    Xgemm<S8U8>* of_bytes;
    Xgemm<S16S16>* of_words;
    std::int32_t of_a_large_pair; // 2 * 127 * 255, or that clamped

    friend void PrintTo(const Choice& choice, std::ostream* out) { *out << choice.setup.name; }
};

class ChosenForm : public testing::TestWithParam<Choice> {
    void SetUp() override { force(GetParam().setup); }
};

template <class Types>
void expect_right_products(Xgemm<Types>* xgemm) {
    for (const IntArguments& arguments : some_int_arguments()) {
        Integers<Types> x({51, 45, 67}, arguments);
        refuse_each_request(x, [&] { x.call(xgemm, 1, 1, 1); });
    }
    Integers<Types> empty({1, 1, 0}, {.beta = 1});
    empty.fill(0, 0, 5, 7);
    testing::internal::CaptureStdout();
    empty.call(xgemm, 1, 1, 1);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
    EXPECT_EQ(empty.c(0, 0), 12);
}

TEST_P(ChosenForm, GivesTheProduct) {
    expect_right_products<S8U8>(GetParam().of_bytes);
    expect_right_products<S16S16>(GetParam().of_words);

    Integers<S8U8> large({1, 1, 2});
    large.fill(127, 255, 0, 0);
    large.call(GetParam().of_bytes, 1, 1, 1);
    EXPECT_EQ(large.c(0, 0), GetParam().of_a_large_pair);
}

const Choice CHOICES[] = {
    {setup::AVX512_VNNI, vorn_blas_avx512_xgemm_s8u8s32, vorn_blas_avx512_xgemm_s16s16s32, 64770},
    {setup::AVX512, vorn_blas_avx512_xgemm_s8u8s32, vorn_blas_avx512_xgemm_s16s16s32, 32767},
    {setup::AVX2_VNNI, vorn_blas_avx2_xgemm_s8u8s32, vorn_blas_avx2_xgemm_s16s16s32, 64770},
    {setup::AVX2, vorn_blas_avx2_xgemm_s8u8s32, vorn_blas_avx2_xgemm_s16s16s32, 32767},
    {setup::AVX, vorn_blas_avx_xgemm_s8u8s32, vorn_blas_avx_xgemm_s16s16s32, 32767},
    {setup::SSE42, vorn_blas_sse42_xgemm_s8u8s32, vorn_blas_sse42_xgemm_s16s16s32, 32767},
};

INSTANTIATE_TEST_SUITE_P(All, ChosenForm, testing::ValuesIn(CHOICES), SetupName());

// Without memory no kernel runs, and the request shows the size of the panels' elements.
TEST(Path6, WidensBytesOnOneThread) {
    VORN_FORCE(setup::ZEP_4VNNIW);
    const auto check = []<class Types>(Types, Gemm<Types>* routine) {
        const MemoryWatch watch(refuse_all());
        Integers<Types> x({16, 28, 128}, {.offsetc = 'C', .ao = 2});
        const auto expected = x.plain_product();
        x.call(routine);
        EXPECT_TRUE(x.c_is(expected));
        EXPECT_EQ(watch.sizes(), std::vector<std::size_t>{(2 * 128 + 4) * (16 + 28) + 4219136});
    };
    check(S8U8(), vorn_blas_avx512_zep_gemm_s8u8s32_4vnniw);
    check(S16S16(), vorn_blas_avx512_zep_gemm_s16s16s32_4vnniw);
}

} // namespace
