#include "apart.h"
#include "service/cache_leaves.h"
#include "service/environment.h"
#include "service/exit.h"
#include "service/repro.h"
#include "service/version.h"
#include "vorn/vorn.h"

#include <sched.h>

#include <filesystem>
#include <set>
#include <sstream>

namespace vorn::test {
namespace {

using namespace feature;
using testing::ElementsAre, testing::HasSubstr;

// Processors, each with all of the one that it builds on.
constexpr Features P_SSE2 = INITIALISED | X87 | MMX | SSE2, P_SSSE3 = P_SSE2 | SSE3 | SSSE3,
                   P_SSE41 = P_SSSE3 | SSE4_1, P_SSE42 = P_SSE41 | SSE4_2 | POPCNT,
                   P_AVX = P_SSE42 | AES | AVX, P_AVX2 = P_AVX | AVX2_SET | MOVBE,
                   P_AVX2_VNNI = P_AVX2 | AVX_VNNI, P_ZEP = P_AVX2 | ZEP_SET,
                   P_ZEP_E1 = P_ZEP | ZEP_E1_SET, P_AVX512 = P_AVX2 | AVX512_SET,
                   P_E1 = P_AVX512 | AVX512_VNNI, P_E2 = P_E1 | E2_SET, P_E3 = P_E2 | AVX512_BF16,
                   P_TILES = P_E3 | AVX_VNNI | AMX_TILE | AMX_INT8;

void on(Features features, const char* cap, const std::string& repro,
        const std::function<void()>& checks) {
    SCOPED_TRACE(testing::Message() << "features " << std::hex << features);
    apart({{"VORN_ENABLE_INSTRUCTIONS", cap}, {"VORN_REPRO", repro}}, [&] {
        processor().features = features;
        processor().request_tiles = [] { return true; };
        checks();
    });
}

TEST(Detection, FollowsFeaturesCapAndBranch) {
    using enum Target;
    const struct {
        Features features;
        const char *cap, *repro;
        int raw_type, path, level;
        Target target;
        const char* in_version;
    } rows[] = {
        {P_SSE2, "", "", 0, 0, 0, generic, "SSE2) enabled"},
        {P_SSE2, "", "AUTO", 0, 0, 0, repro, "SSE2) enabled"},
        {P_SSE41, "", "", 2, 2, 3, ssse3, "SSSE3) enabled"},
        {P_SSE41, "", "AUTO", 2, 2, 3, repro, "SSSE3) enabled"},
        {P_SSE42, "", "AUTO", 3, 3, 5, sse42, "SSE4.2) enabled"},
        {P_AVX, "", "", 4, 4, 6, avx, "AVX) enabled"},
        {P_AVX512 & ~FMA, "", "", 4, 4, 6, avx, "AVX) enabled"},
        {P_AVX2_VNNI, "", "", 5, 5, 7, avx2, "AVX2) enabled processors."},
        {P_AVX2_VNNI, "AVX2_E1", "", 15, 5, 7, avx2, "AVX2) enabled processors with VNNI."},
        {P_ZEP, "", "", 6, 6, 8, avx512_zep, "ZEP processors."},
        {P_ZEP_E1, "", "", 8, 6, 8, avx512_zep, "4VNNIW."},
        {P_ZEP_E1, "AVX512_ZEP", "", 6, 6, 8, avx512_zep, "ZEP processors."},
        {P_ZEP_E1, "", "AVX512_ZEP", 8, 6, 8, avx512_zep, "ZEP processors."},
        {P_ZEP_E1, "", "AVX512_ZEP_E1", 8, 6, 8, avx512_zep, "4VNNIW."},
        {P_AVX512, "", "", 7, 7, 9, avx512, "AVX-512) enabled processors."},
        {P_E1, "", "", 9, 7, 9, avx512, "512) enabled processors with VNNI."},
        {P_E2, "", "", 10, 7, 9, avx512, "AES"},
        {P_TILES, "", "", 12, 7, 9, avx512, "VNNI and bfloat16."},
        {P_TILES, "AVX512_E4", "", 14, 7, 9, avx512, "AMX"},
        {P_TILES, "AVX512_E3", "", 12, 7, 9, avx512, "VNNI and bfloat16."},
        {P_TILES, "AVX512_E2", "", 10, 7, 9, avx512, "AES"},
        {P_TILES, "AVX512_E1", "", 9, 7, 9, avx512, "with VNNI."},
        {P_TILES, "SSE4_2", "", 3, 3, 5, sse42, "SSE4.2"},
        // Caps that are refused or misspelt.
        {P_TILES & ~AMX_INT8, "AVX512_E4", "", 12, 7, 9, avx512, "bfloat16."},
        {P_E1, "AVX512_ZEP", "", 9, 7, 9, avx512, "VNNI."},
        {P_E1, "avx2", "", 9, 7, 9, avx512, "VNNI."},
        {P_E1, "AVX2 ", "", 9, 7, 9, avx512, "VNNI."},
        // A branch gives the same code on every processor that can run it.
        {P_E3, "", "AVX512", 12, 7, 9, avx512, "AVX-512) enabled processors."},
        {P_E3, "", "AVX2", 12, 5, 7, avx2, "AVX2) enabled processors."},
        {P_E3, "AVX512", "AVX2", 7, 5, 7, avx2, "AVX2) enabled processors."},
        {P_E3, "AVX", "AVX2", 4, 4, 6, avx, "AVX) enabled"},
        {P_E3, "", "SSE4_1", 12, 2, 3, repro, "SSSE3"},
        {P_E3, "", "COMPATIBLE", 12, 0, 1, repro, "Kavro(R) Architecture processors."},
    };
    for (const auto& row : rows)
        on(row.features, row.cap, row.repro, [&] {
            EXPECT_EQ(vorn_serv_cpu_raw_type(1), row.raw_type);
            EXPECT_EQ(vorn_serv_cpu_raw_type(0), -1);
            EXPECT_EQ(vorn_serv_cpu_level(), row.level);
            EXPECT_EQ(vorn_serv_cpu_raw_type(0), row.path);
            EXPECT_EQ(vorn_serv_cpu_detect(), row.path);
            EXPECT_EQ(current_target(), row.target);
            vorn_version_record version;
            vorn_serv_get_version(&version);
            EXPECT_THAT(version.processor + std::string("."), HasSubstr(row.in_version));
        });
}

TEST(Detection, PredicatesGoByFeaturesAndBranch) {
    const std::map<std::string, int (*)()> predicates = {
        {"aes_set", vorn_serv_cpu_has_sse42_aes_set},
        {"avx2", vorn_serv_cpu_is_amd_avx2},
        {"e1", vorn_serv_cpu_is_avx512_e1},
        {"e2", vorn_serv_cpu_is_avx512_e2},
        {"e3", vorn_serv_cpu_is_avx512_e3},
        {"family10h", vorn_serv_cpu_is_amd_family10h},
        {"fma4", vorn_serv_cpu_is_amd_fma4},
        {"movbe_set", vorn_serv_cpu_has_ssse3_movbe_set},
        {"mpx", vorn_serv_cpu_has_mpx_without_avx512},
        {"sse41", vorn_serv_cpu_has_sse41},
        {"sse42", vorn_serv_cpu_at_least_sse42}};
    const struct {
        Features features;
        const char *repro, *true_ones;
        int variant;
    } rows[] = {
        {P_SSE2 | SSE4A, "", "family10h ", 0},
        {P_SSE2 | SSE4A, "SSE2", "", 0},
        {P_SSSE3 | SSE4A | MOVBE, "AUTO", "movbe_set ", 32},
        {P_SSE41, "", "sse41 ", 33},
        {P_SSE42, "", "sse41 sse42 ", 64},
        {P_SSE42 | AES, "", "sse41 sse42 ", 66},
        {P_SSE42 | AES, "AUTO", "sse41 sse42 ", 64},
        {P_AVX | FMA4, "", "fma4 sse41 sse42 ", 128},
        {P_AVX2 | MPX, "", "aes_set avx2 movbe_set mpx sse41 sse42 ", 0},
        {P_E3 | MPX, "", "aes_set avx2 e1 e2 e3 movbe_set sse41 sse42 ", 0},
        {P_E2, "AVX512_E1", "e1 e2 sse41 sse42 ", 0},
        {P_E3, "AVX512", "sse41 sse42 ", 0},
        {P_E3, "SSE4_1", "sse41 ", 33},
        {P_E3, "SSSE3", "", 32},
    };
    for (const auto& row : rows)
        on(row.features, "", row.repro, [&] {
            std::string true_ones;
            for (const auto& [name, predicate] : predicates)
                if (predicate())
                    true_ones += name + " ";
            EXPECT_EQ(true_ones, row.true_ones);
            EXPECT_EQ(vorn_serv_cpu_variant(), row.variant);
        });
}

TEST(Detection, EndsTheProcessWithoutSse2) {
    start_afresh();
    processor().features = INITIALISED;
    EXPECT_EXIT((show_stdout(), vorn_serv_cpu_detect()), testing::ExitedWithCode(1),
                "FATAL ERROR: This system does not meet .*\nThe processor must support");
}

TEST(Dispatch, EndsTheProcessOnAnUnknownPathEvenIfTheExitHandlerReturns) {
    start_afresh();
    EXPECT_EQ(target_of(1, branch::OFF), Target::generic);
    pretend_path(8);
    vorn_serv_set_exit_handler([](int status) { return std::printf("handler %d\n", status); });
    EXPECT_EXIT((show_stdout(), current_target()), testing::ExitedWithCode(1),
                "Kavro VORN ERROR: CPU 8 is not supported.\nhandler 1\n");
}

TEST(Cap, ACallShutsOutTheVariableEvenIfItIsRefused) {
    for (const int cap : {-1, 11, +VORN_ENABLE_AVX512_ZEP, +VORN_ENABLE_AVX512_E1})
        on(P_E1, "AVX2", "", [&] {
            EXPECT_EQ(vorn_enable_instructions_(&cap), cap == VORN_ENABLE_AVX512_E1);
            EXPECT_EQ(vorn_serv_cpu_raw_type(1), 9);
            EXPECT_EQ(vorn_serv_avx512_zep_enabled(), cap != VORN_ENABLE_AVX512_E1);
        });
}

TEST(Cap, ALateOneChangesThePermissionsButNotThePath) {
    on(P_E1, "", "", [] {
        EXPECT_EQ(vorn_serv_cpu_detect(), 7);
        EXPECT_EQ(vorn_enable_instructions(VORN_ENABLE_AVX), 1);
        EXPECT_EQ(vorn_serv_cpu_detect(), 7);
        EXPECT_THAT((std::array{vorn_serv_sse42_enabled(), vorn_serv_avx_enabled(),
                                vorn_serv_avx2_enabled(), vorn_serv_avx512_enabled()}),
                    ElementsAre(1, 1, 0, 0));
    });
}

TEST(Cap, TilesAreAskedForOnceAndOnlyUnderTheirCap) {
    static int requests, granted;
    for (granted = 0; granted <= 1; ++granted)
        on(P_TILES, "", "", [] {
            processor().tiles.max_rows = 16;
            processor().request_tiles = [] { return ++requests && granted; };
            EXPECT_EQ(vorn_serv_cpu_raw_type(1), 12);
            EXPECT_EQ(requests, 0);
            EXPECT_EQ(vorn_enable_instructions(VORN_ENABLE_AVX512_E4), granted);
            EXPECT_EQ(vorn_enable_instructions(VORN_ENABLE_AVX512_E4), granted);
            EXPECT_EQ(vorn_serv_cpu_raw_type(1), granted ? 14 : 12);
            EXPECT_EQ(requests, 1);

            vorn_amx_record tiles;
            EXPECT_EQ(vorn_serv_cpu_amx_info(&tiles), granted);
            EXPECT_THAT((std::array{tiles.tile, tiles.int8, tiles.bf16, tiles.limits.max_rows}),
                        ElementsAre(granted, granted, 0, 16 * granted));
        });
}

TEST(Repro, ReadsItsVariable) {
    constexpr int STRICT = branch::STRICT;
    const struct {
        Features features;
        std::string value;
        int word;
        const char* cap = "";
    } rows[] = {
        {P_E1, "", 1},
        {P_E1, std::string(128, 'x'), 1},
        {P_E1, "OFF", 2},
        {P_E1, "AVX2,STRICT", 10 | STRICT},
        {P_E1, "BRANCH=AVX2,,  STRICT", 10 | STRICT},
        {P_E1, "AUTO,STRICT", 2 | STRICT},
        {P_E1, "AVX2 , STRICT", 2},
        {P_E1, "STRICT", 2},
        {P_E1, ",STRICT", 2},
        {P_E1, "AVX2STRICT", 2},
        {P_E1, "branch=AVX", 2},
        {P_E1, "SSE3", 4},
        {P_E1, "AVX512_ZEP", 2},
        {P_E1, "AVX512_ZEP_E1", 2},
        {P_E1, "AVX512", 12},
        {P_AVX512, "AVX512_ZEP", 2},
        {P_ZEP_E1, "AVX512", 2},
        {P_AVX2, "AVX512,STRICT", 2 | STRICT},
        {P_SSSE3, "SSE4_1", 2},
        {P_SSE41, "SSE4_1", 7},
        {P_SSE2, "COMPATIBLE", 3},
        {P_AVX2_VNNI, "COMPATIBLE", 2, "AVX2_E1"},
    };
    for (const auto& row : rows)
        on(row.features, row.cap, row.value, [&] {
            EXPECT_EQ(vorn_serv_repro_get(-1), row.word);
            EXPECT_EQ(vorn_serv_repro_get(1), row.word & 0xffff);
            EXPECT_EQ(vorn_serv_repro_get(0), -2);
        });
}

TEST(Repro, TheSetterWinsUntilThePathIsFixed) {
    on(P_AVX2, "", "SSE2", [] {
        constexpr int CHOSEN = branch::AVX | branch::STRICT;
        const struct {
            int word, result, stored;
        } steps[] = {{0, 0, 1}, {15, -2, 1},      {-1, -2, 1}, {12, -3, 1},
                     {5, 0, 5}, {0x20009, -3, 5}, {2, 0, 2},   {CHOSEN, 0, CHOSEN}};
        for (const auto& [word, result, stored] : steps) {
            EXPECT_EQ(vorn_serv_repro_set(word), result) << word;
            EXPECT_EQ(vorn_serv_repro_get(-1), stored) << word;
        }
        EXPECT_EQ(vorn_serv_cpu_detect(), path::AVX);
        EXPECT_EQ(vorn_serv_repro_set(CHOSEN), 0);
        EXPECT_EQ(vorn_serv_repro_set(branch::AVX), -8);
    });
}

TEST(Caches, AreTheProcessorsOnlyWithoutABranch) {
    const struct {
        Features features;
        const char* repro;
        Caches real;
        std::array<std::int64_t, 5> sizes;
    } rows[] = {{P_AVX2, "", {2, {100, 200}}, {2, 100, 200}},
                {P_AVX2, "", {}, {}},
                {P_AVX2, "AUTO", {}, {3, 32768, 262144, 4194304}},
                {P_SSE41, "AUTO", {}, {2, 32768, 262144}},
                {P_AVX2, "SSE4_2", {}, {3, 32768, 262144, 4194304}},
                {P_AVX2, "SSE4_1", {}, {2, 32768, 262144}}};
    for (const auto& row : rows)
        on(row.features, "", row.repro, [&] {
            processor().caches = row.real;
            std::array<std::int64_t, 5> sizes;
            vorn_serv_cache_sizes(sizes.data());
            EXPECT_EQ(sizes, row.sizes);
            const auto levels = sizes[0];
            EXPECT_EQ(vorn_serv_cache_size(0), sizes[levels]);
            EXPECT_EQ(vorn_serv_cache_size(1), levels > 0 ? sizes[1] : -1);
            EXPECT_EQ(vorn_serv_cache_size(levels + 1), -1);
            EXPECT_EQ(vorn_serv_cache_size(-1), -1);
        });
}

template <unsigned LEAF>
Registers with_caches_in(unsigned leaf, unsigned entry) {
    // Data, instructions, and two unified levels; the last has two partitions.
    constexpr Registers ENTRIES[] = {{0x121, 0x02c0003f, 63},
                                     {0x122, 0x01c0003f, 63},
                                     {0x143, 0x03c0003f, 1023},
                                     {0x163, 0x03c0103f, 16383}};
    return leaf == LEAF && entry < std::size(ENTRIES) ? ENTRIES[entry] : Registers{};
}

TEST(Caches, AreReadFromEitherLeaf) {
    for (Cpuid* ask : {with_caches_in<4>, with_caches_in<0x8000001d>}) {
        EXPECT_EQ(read_caches(ask).levels, 3);
        EXPECT_THAT(read_caches(ask).bytes, ElementsAre(48 << 10, 1 << 20, 32 << 20, 0));
    }
    EXPECT_EQ(read_caches(with_caches_in<5>).levels, 0);
}

TEST(RealProcessor, HasTheFeaturesThatTheKernelLists) {
    std::istringstream text(file_text("/proc/cpuinfo"));
    const std::set<std::string> words(std::istream_iterator<std::string>(text), {});
    const std::map<std::string, Features> by_flag = {{"fpu", X87},
                                                     {"mmx", MMX},
                                                     {"sse2", SSE2},
                                                     {"pni", SSE3},
                                                     {"ssse3", SSSE3},
                                                     {"sse4_1", SSE4_1},
                                                     {"sse4_2", SSE4_2},
                                                     {"movbe", MOVBE},
                                                     {"popcnt", POPCNT},
                                                     {"pclmulqdq", PCLMULQDQ},
                                                     {"aes", AES},
                                                     {"avx", AVX},
                                                     {"fma", FMA},
                                                     {"fma4", FMA4},
                                                     {"bmi2", BMI},
                                                     {"avx2", AVX2},
                                                     {"avx512f", AVX512F},
                                                     {"avx512dq", AVX512DQ},
                                                     {"avx512er", AVX512ER},
                                                     {"avx512pf", AVX512PF},
                                                     {"avx512cd", AVX512CD},
                                                     {"avx512bw", AVX512BW},
                                                     {"avx512vl", AVX512VL},
                                                     {"vaes", VAES},
                                                     {"vpclmulqdq", VPCLMULQDQ},
                                                     {"avx512_vnni", AVX512_VNNI},
                                                     {"avx512_4vnniw", AVX512_4VNNIW}};
    for (const auto& [flag, feature] : by_flag)
        EXPECT_EQ(processor().has(feature), words.contains(flag)) << flag;
}

TEST(RealProcessor, HasTheCachesThatTheKernelLists) {
    // The cores of one processor may differ.
    const int cpu = sched_getcpu();
    cpu_set_t only = {};
    CPU_SET(cpu, &only);
    ASSERT_EQ(sched_setaffinity(0, sizeof only, &only), 0);

    Caches listed;
    for (int index = 0;; ++index) {
        const auto folder = "/sys/devices/system/cpu/cpu" + std::to_string(cpu) + "/cache/index" +
                            std::to_string(index);
        if (!std::filesystem::exists(folder))
            break;
        if (file_text(folder + "/type") != "Instruction\n")
            listed.bytes.at(listed.levels++) = std::stol(file_text(folder + "/size")) << 10;
    }
    if (listed.levels == 0)
        GTEST_SKIP() << "this kernel lists no caches";
    EXPECT_EQ(processor().caches.bytes, listed.bytes);
}

} // namespace
} // namespace vorn::test
