#include "apart.h"
#include "service/environment.h"
#include "service/exit.h"
#include "service/output.h"
#include "service/xerbla.h"
#include "temporary_directory.h"

#include <sys/stat.h>

#include <fstream>

namespace vorn::test {
namespace {

using testing::ExitedWithCode;

TEST(Output, ATextThatDoesNotFitIsCutOnlyByAMaximum) {
    const struct {
        std::size_t size, max;
        int result;
        const char* kept;
    } rows[] = {{8, 7, 7, "1234567"}, {8, 20, 7, "1234567"}, {8, 3, -1, "123"},
                {7, 6, -1, "123456"}, {7, 7, -1, ""},        {7, SIZE_MAX, -1, "123456"},
                {0, 3, -1, "before"}};
    for (const auto& [size, max, result, kept] : rows) {
        char text[8] = "before";
        EXPECT_EQ(vorn_serv_snprintf_max(text, size, max, "%d", 1234567), result);
        EXPECT_STREQ(text, kept);
    }
    char text[8];
    EXPECT_EQ(vorn_serv_snprintf(text, 8, "%d", 1234567), 7);
    EXPECT_EQ(vorn_serv_snprintf(text, 8, "%d", 12345678), -1);
    EXPECT_STREQ(text, "");
}

TEST(Output, GoesToTheStreamThatIsAskedFor) {
    const std::string longest(511, 'x');
    const auto print = [&] {
        vorn_serv_printf("%d ", 1);
        vorn_serv_printf_stderr("%d ", 2);
        vorn_serv_print(0, message::UNKNOWN_PATH, 1, 9);
        vorn_serv_print(1, message::CANNOT_LOAD, 1, longest.c_str());
        vorn_serv_print_text(2, "%s", 1, longest.c_str());
        vorn_serv_print_text(1, "%s.", 1, longest.c_str());
        vorn_serv_print_text(1, "no arguments", 0);
    };
    EXPECT_EQ(stderr_of([&] {
                  EXPECT_EQ(stdout_of(print),
                            "1 Kavro VORN ERROR: CPU 9 is not supported.\n" + longest);
              }),
              "2 \n");
}

TEST(Output, FilesAreWrittenAndScanned) {
    const TemporaryDirectory folder;
    std::FILE* file = vorn_serv_fopen((folder / "numbers").c_str(), "w+");
    vorn_serv_fprintf(file, "%1023d", 1);
    vorn_serv_fprintf(file, "%1024d", 2);
    vorn_serv_fprint_text(file, " %d", 1, 3);
    std::rewind(file);
    int first, second;
    EXPECT_EQ(vorn_serv_fscanf(file, "%d %d", &first, &second), 2);
    EXPECT_EQ(std::pair(first, second), std::pair(1, 3));
    EXPECT_EQ(vorn_serv_fclose(file), 0);
    EXPECT_EQ(vorn_serv_sscanf("7 x", "%d %d", &first, &second), 1);
    EXPECT_EQ(first, 7);
}

TEST(Output, ACatalogueIsFoundAlsoWithoutTheCodeSet) {
    const TemporaryDirectory folder;
    std::filesystem::create_directory(folder / "de_DE");
    std::ofstream(folder / "source") << "$set 1\n1226 CPU %d geht nicht.\n";
    const auto command = "cd '" + folder.path + "' && gencat de_DE/vorn_msg.cat source";
    ASSERT_EQ(std::system(command.c_str()), 0);

    for (const auto& [before, after, text] :
         {std::array{"de_DE", "de_DE", "CPU 8 geht nicht."},
          {"de_DE.UTF-8", "de_DE", "CPU 8 geht nicht."},
          {"fr_FR.UTF-8", "fr_FR", "Kavro VORN ERROR: CPU 8 is not supported."}})
        apart({{"NLSPATH", folder / "%L/%N"}, {"LANG", before}}, [&] {
            EXPECT_STREQ(vorn_serv_message_text(1226, 1, 8), text);
            EXPECT_STREQ(vorn_serv_message_text(1, 0), "Kavro VORN FATAL ERROR: Cannot load %s.");
            EXPECT_STREQ(vorn_serv_message_text(0, 0), "");
            EXPECT_STREQ(std::getenv("LANG"), after);
        });
}

TEST(Output, LettersAreComparedWithoutCase) {
    EXPECT_TRUE(vorn_serv_lsame("n", "No") && vorn_serv_lsame("Z", "z"));
    EXPECT_FALSE(vorn_serv_lsame("N", "T") || vorn_serv_lsame("[", "{") ||
                 vorn_serv_lsame(nullptr, "N"));
}

TEST(Xerbla, PrintsTheMessageOfItsCode) {
    const std::pair<int, std::string> rows[] = {
        {3, "ERROR: Parameter 3 was incorrect on entry to NAME ."},
        {0, "INTERNAL ERROR: Condition 0 detected in function NAME ."},
        {-5, "INTERNAL ERROR: Condition 5 detected in function NAME ."},
        {1000, "INTERNAL ERROR: Insufficient workspace available in function NAME ."},
        {1001, "ERROR: Incompatible optional parameters on entry to NAME ."},
        {1102, "INTERNAL ERROR: Not enough work memory in function NAME "},
        {1225, "INTERNAL ERROR: Issue accessing coprocessor NAME ."}};
    for (const auto& row : rows)
        EXPECT_EQ(stdout_of([&] { vorn_xerbla("NAME and more", &row.first, 5); }),
                  "\nKavro VORN " + row.second + "\n");
    EXPECT_THAT(stdout_of([] { vorn_serv_check_alloc(nullptr, "12345678901234567890123"); }),
                testing::EndsWith("in function 12345678901234567890\n"));

    const int code = 1;
    EXPECT_EQ(stdout_of([&] {
                  vorn_xerbla(nullptr, &code, 1);
                  vorn_xerbla("N", nullptr, 1);
                  vorn_xerbla("N", &code, -1);
                  EXPECT_EQ(vorn_serv_check_alloc(&code, "N"), 0);
                  EXPECT_EQ(vorn_serv_alloc_failed(nullptr, "N"), 1);
              }),
              "");
}

TEST(Xerbla, AProgramsHandlerStaysUntilItIsTakenAway) {
    vorn_error_handler* own = [](const char* name, const int* code, int length) {
        std::printf("%s %d %d", name, *code, length);
    };
    const auto report = [] { EXPECT_EQ(vorn_serv_check_alloc(nullptr, "NAME"), 1); };
    EXPECT_EQ(vorn_serv_set_xerbla(own), vorn_serv_xerbla_default);
    vorn_set_xerbla_if_unset(vorn_xerbla_builtin);
    EXPECT_EQ(stdout_of(report), "NAME 1102 4");
    EXPECT_THAT(stdout_of([] { vorn_xerbla_direct("N", &NO_WORK_MEMORY, 1); }),
                testing::HasSubstr("work memory"));

    EXPECT_EQ(vorn_serv_set_xerbla(nullptr), own);
    EXPECT_THAT(stdout_of(report), testing::HasSubstr("work memory"));
    vorn_set_xerbla_if_unset(own);
    EXPECT_EQ(stdout_of(report), "NAME 1102 4");
}

TEST(Environment, GivesAValueOnlyIfItFitsAndIsAllowed) {
    start_afresh(
        {{"VORN_TEN", "0123456789"}, {"VORN_HUGE", std::string(5000, 'x')}, {"VORNROOT", "/r"}});
    const auto read = [](const char* name, int length) {
        std::vector<char> buffer(length, '?');
        const int result = vorn_serv_getenv(name, buffer.data(), length);
        return std::to_string(result) + " " + buffer.data();
    };
    EXPECT_EQ(read("VORN_TEN", 11), "10 0123456789");
    EXPECT_EQ(read("VORN_TEN", 9000), "10 0123456789");
    EXPECT_EQ(read("VORN_TEN", 10), "-10 ");
    EXPECT_EQ(read("VORN_HUGE", 9000), "-4096 ");
    EXPECT_EQ(read("VORN_UNSET", 10), "0 ");

    vorn_serv_set_restricted_env(1);
    EXPECT_EQ(vorn_serv_restricted_env(), 1);
    EXPECT_EQ(read("VORN_TEN", 11), "0 ");
    EXPECT_EQ(read("VORNROOT", 11), "2 /r");
}

std::string cleaned;

void note(void* letter) {
    cleaned += *static_cast<char*>(letter);
}

TEST(Exit, CleanUpRunsNewestFirstAndMayAddMore) {
    static char letters[] = "abc";
    vorn_serv_exit_handler_push(note, letters);
    vorn_serv_exit_handler_push([](void*) { vorn_serv_exit_handler_push(note, letters + 1); },
                                nullptr);
    vorn_serv_exit_handler_push(note, letters + 2);
    vorn_serv_thr_exit_handlers_run();
    EXPECT_EQ(cleaned, "");
    vorn_serv_exit_handlers_run();
    vorn_serv_exit_handlers_run();
    EXPECT_EQ(cleaned, "cba");
}

TEST(Exit, AFullRegistryEndsTheProcessUnlessAHandlerReturns) {
    start_afresh();
    static char kept = 'k', dropped = 'd';
    for (int i = 0; i < 32; ++i)
        vorn_serv_exit_handler_push(note, &kept);
    for (int i = 0; i < 8; ++i)
        vorn_serv_thr_exit_handler_push(note, &kept);
    EXPECT_EXIT(vorn_serv_exit_handler_push(note, &dropped), ExitedWithCode(3), "");

    vorn_serv_set_exit_handler([](int status) { return cleaned += std::to_string(status), 0; });
    vorn_serv_thr_exit_handler_push(note, &dropped);
    vorn_serv_thr_exit_handlers_run();
    EXPECT_EQ(cleaned, "3kkkkkkkk");
}

// Forked, so that the child starts in the same place.
TEST(Exit, AProgramMustKnowItsWorkingDirectory) {
    const TemporaryDirectory folder;
    const auto home = std::filesystem::current_path();
    std::filesystem::current_path(folder.path);
    const std::string name(250, 'x');
    constexpr int TOO_DEEP = 17;
    for (int depth = 0; depth < TOO_DEEP; ++depth)
        ASSERT_TRUE(mkdir(name.c_str(), 0700) == 0 && chdir(name.c_str()) == 0);
    EXPECT_EXIT(vorn_serv_record_cwd(), ExitedWithCode(2),
                "Kavro VORN FATAL ERROR: Cannot load .*vorn_service_test\\.\n");
    for (int depth = 0; depth < TOO_DEEP; ++depth)
        ASSERT_TRUE(chdir("..") == 0 && rmdir(name.c_str()) == 0);
    std::filesystem::current_path(home);
}

} // namespace
} // namespace vorn::test
