#include "full_heap.h"
#include "service/blocks.h"
#include "support/integers.h"
#include "support/process.h"
#include "vorn/vorn.h"

#include <gmock/gmock.h>
#include <omp.h>

#include <string>
#include <type_traits>

using namespace vorn;
using namespace vorn::test;

namespace {

// The letters and counts of a call.
struct Call {
    const char* letters; // a blank stands for a null pointer
    int m, n, k, lda, ldb, ldc;
};

template <class Types>
void enter(const Product<Types>& p, const Call& call) {
    const auto entry =
        std::get<std::is_same_v<Types, S16S16>>(std::tuple(&GEMM_S8U8S32, &GEMM_S16S16S32));
    const auto letter = [&](int i) { return call.letters[i] == ' ' ? nullptr : call.letters + i; };
    entry(letter(0), letter(1), letter(2), &call.m, &call.n, &call.k, &p.alpha, p.a, &call.lda,
          p.ao, p.b, &call.ldb, p.bo, &p.beta, p.c, &call.ldc, p.co);
}

template <class Types>
void enter(const Product<Types>& p) {
    const char letters[] = {*p.transa, *p.transb, *p.offsetc};
    enter(p, {letters, int(p.m), int(p.n), int(p.k), int(p.lda), int(p.ldb), int(p.ldc)});
}

template <class Types>
void expect_complaints() {
    const std::pair<Call, int> cases[] = {
        {{"cNF", 5, 7, 3, 5, 3, 5}, 1},  {{"NCF", 5, 7, 3, 5, 3, 5}, 2},
        {{"NNN", 5, 7, 3, 5, 3, 5}, 3},  {{"NNF", -1, -1, 3, 5, 3, 5}, 4},
        {{"NNF", 5, -1, 3, 5, 3, 5}, 5}, {{"NNF", 5, 7, -1, 0, 3, 5}, 6},
        {{"NNF", 0, 7, 3, 0, 3, 5}, 9},  {{"TNF", 5, 7, 3, 2, 3, 5}, 9},
        {{"NTF", 5, 7, 3, 5, 6, 5}, 12}, {{"NNF", 5, 7, 3, 5, 3, 4}, 16},
        {{"tnr", 0, 0, 0, 1, 1, 1}, 0}};
    const Integers<Types> x({5, 7, 3});
    const auto before = x.cells();
    for (const auto& [call, code] : cases) {
        testing::internal::CaptureStdout();
        enter(x.product, call);
        EXPECT_EQ(testing::internal::GetCapturedStdout(),
                  code == 0 ? ""
                            : "\nKavro VORN ERROR: Parameter " + std::to_string(code) +
                                  " was incorrect on entry to " + Types::name + " .\n");
        EXPECT_TRUE(x.c_is(before)) << code;
    }
}

template <class Types>
void expect_product(IntShape shape, IntArguments arguments, bool with_co = true) {
    const Integers<Types> x(shape, arguments);
    if (!with_co)
        x.co()[0] = 0;
    const auto expected = x.plain_product();
    enter(x.product);
    EXPECT_TRUE(x.c_is(expected)) << Types::name << " " << shape << " " << arguments;
}

} // namespace

TEST(Entry, NamesTheFirstWrongArgumentAndLeavesC) {
    start_afresh();
    expect_complaints<S8U8>();
    expect_complaints<S16S16>();
}

TEST(Entry, ARefusedCallHasItsVerboseLineToo) {
    start_afresh({{"VORN_VERBOSE", "1"}});
    const std::pair<const char*, const char*> cases[] = {
        {"NtC", "5 .*\nVORN_VERBOSE GEMM_S8U8S32.N,t,C"},
        {" tC", "1 .*\nVORN_VERBOSE GEMM_S8U8S32.[?],t,C"},
        {"N C", "2 .*\nVORN_VERBOSE GEMM_S8U8S32.N,[?],C"},
        {"N\0C", "2 .*\nVORN_VERBOSE GEMM_S8U8S32.N,[?],C"},
        {"Nt ", "3 .*\nVORN_VERBOSE GEMM_S8U8S32.N,t,[?]"}};
    for (const auto& [letters, pattern] : cases) {
        testing::internal::CaptureStdout();
        enter(Integers<S8U8>({5, 7, 3}).product, {letters, 5, -7, 3, 5, 3, 5});
        EXPECT_THAT(testing::internal::GetCapturedStdout(),
                    testing::ContainsRegex(std::string("Parameter ") + pattern + ",5,-7,3,"));
    }
}

// The first call reads the variables, the node's cores and, for its message, the language.
TEST(Entry, NeedsNoHeapFromTheFirstCallOn) {
    start_afresh(
        {{"VORN_VERBOSE", "1"}, {"VORN_NUM_THREADS", "00000000000000000003"}, {"LANG", "C.UTF-8"}});
    vorn_allocator_table.malloc = [](std::size_t) -> void* { return nullptr; };
    // Only a processor whose name tells no clock rate has it looked up.
    processor().brand_end = {};
    const std::string threads = std::to_string(std::min(3, omp_get_num_procs()));
    for (const IntShape shape : {IntShape{2000, 1, 600}, {151, 157, 41}}) {
        const Integers<S8U8> x(shape, {.transa = 'T'});
        x.co()[0] = 0;
        const auto expected = x.plain_product();
        testing::internal::CaptureStdout();
        EXPECT_NO_THROW({
            const FullHeap full;
            enter(x.product);
            enter(x.product, {"cNF", 5, 7, 3, 5, 3, 5});
        });
        EXPECT_THAT(testing::internal::GetCapturedStdout(),
                    testing::ContainsRegex("NThr:" + threads + "\n.*Parameter 1 "));
        EXPECT_TRUE(x.c_is(expected)) << shape;
    }
}

using EntryOnPath = OnPath;

TEST_P(EntryOnPath, EqualsThePlainLoop) {
    for (const int threads : {1, 3}) {
        offer_threads(threads);
        for (const IntShape shape : {IntShape{35, 23, 200}, {151, 157, 41}, {1, 9, 7}, {9, 4, 0}})
            for (const IntArguments& arguments : some_int_arguments()) {
                expect_product<S8U8>(shape, arguments);
                expect_product<S16S16>(shape, arguments);
            }
    }
}

// Without offsets, most of these are matrix-vector products.
TEST_P(EntryOnPath, ComputesSingleRowsAndColumns) {
    for (const int threads : {1, 3}) {
        offer_threads(threads);
        for (const IntShape shape : {IntShape{301, 1, 70}, {1, 301, 70}, {1, 1, 600}})
            for (const char* letters : {"NN", "nT", "tn", "TT"})
                for (const float beta : {0, 1})
                    expect_product<S8U8>(
                        shape, {.transa = letters[0], .transb = letters[1], .beta = beta}, false);
    }
    offer_threads(2);
    expect_product<S8U8>({300, 1, 0}, {.transa = 'T'}, false);
    expect_product<S8U8>({1, 5, 0}, {.gap = 1}, false);
}

INSTANTIATE_TEST_SUITE_P(All, EntryOnPath, testing::ValuesIn(setup::RUNNING), SetupName());
