// Code path, branch and dispatchers are fixed once in a process. ctest starts a process for each
// case, so a case may choose them; by hand, run such cases one at a time (--gtest_filter).
//
//     using Product = OnPath;
//     TEST_P(Product, EqualsThePlainLoop) {
//         for (const int threads : {1, 3}) {
//             offer_threads(threads);
//             ...
//         }
//     }
//     INSTANTIATE_TEST_SUITE_P(All, Product, testing::ValuesIn(setup::RUNNING), SetupName());
//
//     TEST(Product, IsStrict) {
//         VORN_FORCE(setup::AVX2, {{"VORN_REPRO", "AVX2,STRICT"}});
//         ...
//     }
#pragma once

#include "level3/dispatch.h"
#include "service/cpu.h"
#include "service/processor.h"
#include "support/memory_watch.h"

#include <gtest/gtest.h>

#include <array>
#include <map>
#include <ostream>
#include <string>

namespace vorn::test {

// A way to make the library take a code path.
struct PathSetup {
    const char* name;
    int path; // -1: whatever the processor gives
    Target target;
    Features needs = 0;              // of the real processor
    const char* cap = nullptr;       // VORN_ENABLE_INSTRUCTIONS
    const char* repro = nullptr;     // VORN_REPRO
    Features added = 0, removed = 0; // in the record of the processor

    friend void PrintTo(const PathSetup& setup, std::ostream* out) { *out << setup.name; }
};

namespace setup {

constexpr Features HAS_AVX2 = feature::AVX | feature::AVX2_SET,
                   HAS_AVX512 = HAS_AVX2 | feature::AVX512_SET,
                   HAS_AVX512F = HAS_AVX2 | feature::AVX512F,
                   OF_SSSE3 = feature::INITIALISED | feature::X87 | feature::MMX | feature::SSE2 |
                              feature::SSE3 | feature::SSSE3,
                   OF_TILES = feature::AVX512_VNNI | feature::E2_SET | feature::AVX512_BF16 |
                              feature::AMX_TILE | feature::AMX_INT8 | feature::AMX_BF16;

// clang-format off
constexpr PathSetup
    NATIVE{"native", -1, {}},
    AVX512_VNNI{"avx512_vnni", 7, Target::avx512, HAS_AVX512 | feature::AVX512_VNNI, "AVX512_E1"},
    AVX512{"avx512", 7, Target::avx512, HAS_AVX512, "AVX512"},
    ZEP{"avx512_zep", 6, Target::avx512_zep, HAS_AVX512F, "AVX512_ZEP", nullptr, feature::ZEP_SET},
    AVX2_VNNI{"avx2_vnni", 5, Target::avx2, HAS_AVX2 | feature::AVX_VNNI, "AVX2_E1"},
    AVX2{"avx2", 5, Target::avx2, HAS_AVX2, "AVX2"},
    AVX{"avx", 4, Target::avx, feature::AVX, "AVX"},
    SSE42{"sse42", 3, Target::sse42, feature::SSE4_2, "SSE4_2"},
    SSSE3{"ssse3", 2, Target::ssse3, feature::SSSE3, nullptr, nullptr, 0, ~OF_SSSE3},
    GENERIC{"generic", 0, Target::generic, 0, nullptr, nullptr, 0, ~OF_SSSE3 | feature::SSSE3},
    REPRO_SSE41{"repro_sse41", 2, Target::repro, feature::SSE4_1, nullptr, "SSE4_1"},
    REPRO_SSSE3{"repro_ssse3", 2, Target::repro, feature::SSSE3, nullptr, "SSSE3"},
    REPRO_SSE2{"repro_sse2", 0, Target::repro, 0, nullptr, "SSE2"},
    REPRO_COMPATIBLE{"repro_compatible", 0, Target::repro, 0, nullptr, "COMPATIBLE"},
    // These two only claim their instructions: check what is chosen, but run no integer product.
    ZEP_4VNNIW{"avx512_zep_4vnniw", 6, Target::avx512_zep, HAS_AVX512F, "AVX512_ZEP_E1", nullptr,
               feature::ZEP_SET | feature::ZEP_E1_SET},
    TILES{"avx512_tiles", 7, Target::avx512, HAS_AVX512, "AVX512_E4", nullptr, OF_TILES};
// clang-format on

inline constexpr std::array RUNNING{
    AVX512_VNNI, AVX512,      ZEP,        AVX2_VNNI,       AVX2, AVX, SSE42, SSSE3, GENERIC,
    REPRO_SSE41, REPRO_SSSE3, REPRO_SSE2, REPRO_COMPATIBLE};
inline constexpr std::array CLAIMED{ZEP_4VNNIW, TILES};

} // namespace setup

using Variables = std::map<std::string, std::string>;

// Leaves the library these variables and none of the caller's, and has death tests start a new
// process: a forked one would hang in OpenMP. Fails if the code path is fixed already. Until the
// first query the case may still edit processor().
void start_afresh(const Variables& variables = {});

// start_afresh, then the setup; `more` wins over its variables. Fixes the path and checks it. Skips
// on a processor that lacks what the setup needs. The predicates of cpu.h stay open: features that
// are added to processor() afterwards reach them, but no longer the path.
void force(const PathSetup& setup, const Variables& more = {});

// The same, and leaves the case if it failed or was skipped.
#define VORN_FORCE(...)                                                                            \
    do {                                                                                           \
        ::vorn::test::force(__VA_ARGS__);                                                          \
        if (testing::Test::IsSkipped() || testing::Test::HasFatalFailure())                        \
            return;                                                                                \
    } while (false)

class OnPath : public testing::TestWithParam<PathSetup> {
protected:
    void SetUp() override { force(GetParam()); }
};

using SetupName = testing::PrintToStringParamName;

// From now on vorn_serv_cpu_detect gives this, whatever features and branch say: for a path that
// doesn't exist, or one that no processor with these features would get.
void pretend_path(int path);

// These two may be called again between products.

// What the planners see of the node, without hyper-threading.
void set_cores(int cores, int packages = 1);
// The library may use so many threads, on a node with so many cores in one package. For another
// node call set_cores afterwards.
void offer_threads(int threads);

} // namespace vorn::test
