#include "collect/provider_output.h"

#include "temporary_directory.h"

#include <gmock/gmock.h>

#include <sys/resource.h>

#include <csignal>
#include <fstream>

using testing::StartsWith;

TEST(ProviderOutput, TextsFitTheirFields) {
    provider_output result;
    result.update_name(std::string(70, 'n'));
    EXPECT_EQ(result.header.name, std::string(63, 'n'));
    result.update_name("short");
    EXPECT_EQ(std::string(result.header.name, 64), "short" + std::string(59, '\0'));
    result.update_nodename(std::string(300, 'n'));
    EXPECT_EQ(result.header.nodename, std::string(254, 'n'));
    result.update_hostname();
    result.update_username();
    EXPECT_STRNE(result.header.hostname, "");
    EXPECT_STRNE(result.header.username, "");
}

TEST(ProviderOutput, IsSavedAsOneFile) {
    const TemporaryDirectory folder;
    provider_output result;
    result.stdout = std::string("out\0", 4);
    result.nodes_csv = "a, b";
    std::string path = folder / "GORV_X_XXXXXX";
    ASSERT_TRUE(result.save(path));
    EXPECT_THAT(path, StartsWith(folder / "GORV_X_"));

    std::ifstream file(path);
    const std::string content(std::istreambuf_iterator<char>(file), {});
    EXPECT_EQ(content.substr(0, 736),
              std::string(reinterpret_cast<const char*>(&result.header), 736));
    EXPECT_EQ(content.substr(736), std::string("out\0a, b", 8));
}

TEST(ProviderOutput, LeavesNoHalfFile) {
    const TemporaryDirectory folder;
    provider_output result;
    result.stdout = std::string(100'000, 'x');
    std::string path = folder / "none/XXXXXX";
    testing::internal::CaptureStderr();
    EXPECT_FALSE(result.save(path));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), StartsWith("Error creating output file '"));

    // A limit on its size ends the file in the middle, like a full disk.
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit small{50'000, before.rlim_max};
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    path = folder / "XXXXXX";
    testing::internal::CaptureStderr();
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_FALSE(result.save(path));
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "Error writing stdout (27): File too large\n");
    EXPECT_TRUE(std::filesystem::is_empty(folder.path));
}
