#include "apart.h"
#include "service/environment.h"
#include "service/repro.h"
#include "service/threads.h"
#include "service/timer.h"
#include "service/verbose.h"
#include "service/verbose_line.h"
#include "service/version.h"
#include "temporary_directory.h"
#include "vorn/vorn.h"

#include <thread>

namespace vorn::test {
namespace {

using testing::EndsWith, testing::HasSubstr, testing::MatchesRegex, testing::StartsWith;

std::string printed(const std::string& call, double seconds = 0, int kind = interface::LP64) {
    return stdout_of([&] { vorn_verbose_print(kind, call.c_str(), seconds); });
}

TEST(Verbose, IsOnOnlyForTheNumberOne) {
    for (const auto& [value, on] :
         {std::pair{"1", 1}, {"0x1", 1}, {"2", 0}, {"1x", 0}, {"yes", 0}, {"", 0}})
        apart({{"VORN_VERBOSE", value}}, [&] {
            const int* mode = vorn_verbose_mode();
            EXPECT_EQ(vorn_serv_set_verbose_mode(2), -1);
            EXPECT_EQ(*mode, on);
            EXPECT_EQ(vorn_serv_set_verbose_mode(!on), !on);
            EXPECT_EQ(*mode, !on);
        });
}

TEST(Verbose, PrintsAHeaderAndThenLinesWithTheSettings) {
    start_afresh(
        {{"VORN_REPRO", "SSE2,STRICT"}, {"VORN_DOMAIN_NUM_THREADS", "VORN_DOMAIN_BLAS=4"}});
    offer_threads(8);
    EXPECT_THAT(
        printed("F(1)", 0.5),
        MatchesRegex("VORN_VERBOSE Kavro.R. VORN 2021.0 Update 2 Product build 20210312 for "
                     "Kavro.R. 64 architecture Kavro.R. Streaming SIMD Extensions 2 "
                     ".Kavro.R. SSE2. enabled processors, Lnx [0-9]+\\.[0-9]{2}GHz lp64 "
                     "kavro_thread\n"
                     "VORN_VERBOSE F.1. 500.00ms REPRO:SSE2,STRICT Dyn:1 FastMem:1 TID:0  "
                     "NThr:8,BLAS:4\n"));

    for (const auto& [seconds, text] : {std::pair{-1.0, "0.00s"},
                                        {2.5, "2.50s"},
                                        {1.0, "1000.00ms"},
                                        {2.5e-5, "25.00us"},
                                        {2.5e-8, "25ns"}})
        EXPECT_THAT(printed("F", seconds),
                    StartsWith("VORN_VERBOSE F " + std::string(text) + " R"));

    const std::string cut = printed(std::string(490, 'x'));
    EXPECT_EQ(cut.size(), 511);
    EXPECT_THAT(cut, EndsWith("x 0.00s \n"));
}

TEST(Verbose, NamesTheInterfaceAndWhatHasNoName) {
    for (const auto& [kind, text] :
         {std::pair{0, "GHz kavro"}, {-2, "GHz stdcall kavro"}, {26, "GHz iface1a kavro"}})
        apart({{"VORN_DISABLE_FAST_MEM", "1"}, {"VORN_DYNAMIC", "FALSE"}}, [&] {
            vorn_serv_repro_set(branch::SSE3);
            EXPECT_THAT(printed("F", 0, kind),
                        testing::AllOf(HasSubstr(text), HasSubstr("REPRO:?5 Dyn:0 FastMem:0")));
        });
}

TEST(Verbose, ThreadsWriteWholeLinesToTheFileBehindOneHeader) {
    const TemporaryDirectory folder;
    start_afresh({{"VORN_VERBOSE_OUTPUT_FILE", folder / "log"}});
#pragma omp parallel for num_threads(4)
    for (int line = 0; line < 12; ++line)
        vorn_verbose_print(1, "F", 0);
    EXPECT_THAT(file_text(folder / "log"),
                MatchesRegex("VORN_VERBOSE Kavro[^\n]*\n(VORN_VERBOSE F 0.00s REPRO:OFF Dyn:1 "
                             "FastMem:1 TID:[0-3]  NThr:1\n){12}"));

    std::filesystem::remove_all(folder.path);
    EXPECT_EQ(stderr_of([] { EXPECT_THAT(printed("G"), StartsWith("VORN_VERBOSE G ")); }),
              "VORN_VERBOSE WARNING: unable to open output file. Print to STDOUT\n");
}

TEST(Verbose, AFileThatCannotBeUsedIsRefusedWithAWarning) {
    const std::pair<std::string, std::string> rows[] = {
        {std::string(4096, 'x'), "incorrect output filename: too long or empty"},
        {"/dev/null/log", "Unable to open verbose output file."}};
    for (const auto& [name, why] : rows) {
        const Variables variables = {{"VORN_VERBOSE_OUTPUT_FILE", name}};
        const std::string warning = "VORN_VERBOSE WARNING: " + why + "\n";
        const auto has_no_file = [] { EXPECT_STREQ(vorn_serv_verbose_output_file(), ""); };
        apart(variables, [&] {
            EXPECT_EQ(stderr_of(has_no_file), warning);
            EXPECT_EQ(stderr_of(has_no_file), "");
        });
        apart(variables, [&] {
            EXPECT_EQ(vorn_serv_set_verbose_output_file("/dev/null"), 0);
            EXPECT_STREQ(vorn_serv_verbose_output_file(), "/dev/null");
            EXPECT_EQ(
                stderr_of([&] { EXPECT_EQ(vorn_serv_set_verbose_output_file(name.c_str()), 1); }),
                warning);
            has_no_file();
        });
    }
}

TEST(Verbose, AFullTextTakesNothingMore) {
    char text[6];
    int room = 5;
    char* end = vorn_serv_format_append(text, &room, "%d", 12);
    end = vorn_serv_format_append(end, &room, "%d", 3456);
    EXPECT_EQ(vorn_serv_format_append(end, &room, "7"), text + 5);
    EXPECT_STREQ(text, "12");
}

TEST(Version, StringsAreCutOrPadded) {
    const std::string whole = "Kavro(R) Parvex Vorn Library Version 2021.2-Product Build 20210312 "
                              "for Kavro(R) 64 architecture applications";
    const auto written = [](auto routine, int length) {
        std::string buffer(length + 1, '?');
        routine(buffer.data(), length);
        return buffer;
    };
    EXPECT_STREQ(written(vorn_serv_get_version_string, 120).c_str(), whole.c_str());
    EXPECT_EQ(written(vorn_serv_get_version_string, 6), std::string("Kavro\0?", 7));
    EXPECT_EQ(written(vorn_serv_get_version_string, 0), "?");
    EXPECT_EQ(written(vorn_serv_get_version_string_padded, 6), "Kavro(?");
    EXPECT_EQ(written(vorn_serv_get_version_string_padded, whole.size() + 2), whole + "  ?");
}

TEST(Timer, ReadsTheNominalFrequency) {
    for (const auto& [brand_end, gigahertz] : {std::pair{"0 @ 2.45GHz     ", 2.45},
                                               {"2400MHz         ", 2.4},
                                               {"CPU v4 @ 3.00GHz", 3.0},
                                               {".40GHz          ", 0.0},
                                               {"at 2400kHz      ", 0.0},
                                               {"Core Processor  ", 0.0}})
        EXPECT_DOUBLE_EQ(frequency_from_brand(brand_end), gigahertz) << brand_end;
    EXPECT_DOUBLE_EQ(frequency_from_cpuinfo("model : 2\ncpu MHz\t: 2096.5\ncpu MHz\t: 1\n"),
                     2.0965);
    EXPECT_EQ(frequency_from_cpuinfo("model : 2\n"), 0);

    processor().brand_end = {'7', '.', '2', '5', 'G', 'H', 'z'};
    EXPECT_DOUBLE_EQ(vorn_serv_cpu_frequency(), 7.25);
    processor().brand_end = {};
    EXPECT_GT(vorn_serv_cpu_frequency(), 0);
    EXPECT_GT(vorn_serv_calibrate_frequency(), 0);
}

TEST(Timer, CountsSeconds) {
    using Clock = std::chrono::steady_clock;
    vorn_serv_timer_frequency();
    const auto start = Clock::now();
    const double first = vorn_second();
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    const double passed = vorn_second() - first;
    // However long this process had to wait.
    EXPECT_GT(passed, 0.09);
    EXPECT_LT(passed, 1.1 * std::chrono::duration<double>(Clock::now() - start).count());
}

} // namespace
} // namespace vorn::test
