#include "trindle/files.h"

#include "temporary_directory.h"

#include <gmock/gmock.h>

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <fstream>

using namespace gorv::fs;
using testing::internal::CaptureStderr;
using testing::internal::GetCapturedStderr;

namespace {

mode_t mode(const std::string& path) {
    struct stat found {};
    stat(path.c_str(), &found);
    return found.st_mode & 07777;
}

void write(const std::string& path, const std::string& text) {
    std::ofstream(path) << text;
}

} // namespace

TEST(Files, AbsolutePathsHaveNoLinksAndMissingOnesStay) {
    CaptureStderr();
    EXPECT_EQ(abspath("/tmp/../etc"), "/etc");
    EXPECT_EQ(abspath("no/such/file"), "no/such/file");
    EXPECT_EQ(abspath(""), "");
    EXPECT_EQ(GetCapturedStderr(), ""); // warnings
}

TEST(Files, TemporaryNamesAreNewAndPrivate) {
    TemporaryDirectory directory;
    const std::string file = tmpfile("env_file", directory.path);
    EXPECT_THAT(file, testing::MatchesRegex(directory / "env_file......"));
    EXPECT_EQ(mode(file), 0600u);
    EXPECT_EQ(mode(tmpdir("run", directory.path)), 0700u);

    CaptureStderr();
    EXPECT_EQ(tmpdir("run", directory / "missing"), "");
    EXPECT_EQ(GetCapturedStderr(),
              "Error creating temporary folder (2): No such file or directory\n");
}

TEST(Files, OnlyRegularFilesExist) {
    TemporaryDirectory directory;
    write(directory / "file", "x");
    std::filesystem::create_symlink(directory / "file", directory / "link");
    sockaddr_un address{AF_UNIX, {}};
    (directory / "socket").copy(address.sun_path, sizeof address.sun_path - 1);
    const int server = socket(AF_UNIX, SOCK_STREAM, 0);
    ASSERT_EQ(bind(server, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    close(server);

    EXPECT_TRUE(file_exists(directory / "file"));
    EXPECT_TRUE(file_exists(directory / "link"));
    EXPECT_FALSE(file_exists(directory / "socket"));
    EXPECT_FALSE(file_exists(directory.path));
    EXPECT_FALSE(file_exists(directory / "missing"));
}

TEST(Files, ACopyIsWholeOrFalse) {
    TemporaryDirectory directory;
    const std::string content("a\0b\n", 4);
    write(directory / "source", content);
    write(directory / "empty", "");
    write(directory / "target", "old");

    EXPECT_FALSE(copy_file(directory / "missing", directory / "target"));
    EXPECT_EQ(std::filesystem::file_size(directory / "target"), 3u) << "target was touched";

    EXPECT_TRUE(copy_file(directory / "source", directory / "target"));
    std::ifstream copy(directory / "target");
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(copy), {}), content);

    EXPECT_FALSE(copy_file(directory / "empty", directory / "target"));
    EXPECT_FALSE(copy_file(directory / "source", "/dev/full")) << "the last flush fails";
}

TEST(Files, DirectoriesAreMadeWithTheirParents) {
    TemporaryDirectory directory;
    const mode_t previous = umask(0377);
    EXPECT_TRUE(try_makedirs(directory / "a/b//c/"));
    umask(0);
    EXPECT_TRUE(try_makedirs(directory / "open/b"));
    umask(previous);
    EXPECT_EQ(mode(directory / "open"), 0775u);
    EXPECT_EQ(mode(directory / "a"), 0700u);
    EXPECT_EQ(mode(directory / "a/b/c"), 0770u);
    EXPECT_TRUE(try_makedirs(directory / "a/b/c"));

    write(directory / "file", "");
    EXPECT_FALSE(try_makedirs(directory / "file/a"));
    EXPECT_FALSE(try_makedirs(directory / "file"));
    EXPECT_FALSE(try_makedirs(""));

    EXPECT_EXIT(std::exit((geteuid() == 0 && setuid(65534) != 0) || try_makedirs("/")),
                testing::ExitedWithCode(0), "path exists but is not accessible for writing: /\n");
}

// A file server takes a file back from the client that has read it last.
TEST(Files, AFileThatOthersHoldIsWaitedFor) {
    TemporaryDirectory directory;
    static int holder;
    write(directory / "file", "x");
    holder = open((directory / "file").c_str(), O_RDONLY);
    const auto before = signal(SIGIO, [](int) { fcntl(holder, F_SETLEASE, F_UNLCK); });
    ASSERT_EQ(fcntl(holder, F_SETLEASE, F_RDLCK), 0);
    const int opened = open_guarded(directory / "file", O_RDWR | O_CREAT);
    EXPECT_GE(opened, 0) << strerror(errno);
    close(opened);
    close(holder);
    signal(SIGIO, before);
}

// Whoever may write a folder can put a file there for others to fill, or a hard link to theirs.
TEST(Files, ResultsGoIntoNoFileThatAStrangerMayHavePutThere) {
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can make a stranger's file";
    constexpr uid_t stranger = 54321, colleague = 54322;
    const struct {
        uid_t folder_owner;
        mode_t folder_mode;
        uid_t owner;
        bool linked, opens;
    } cases[] = {
        {0, 01777, stranger, false, false},
        {0, 01777, 0, true, false},
        {0, 0777, 0, true, false},
        {stranger, 0755, 0, true, false},
        {0, 01777, 0, false, true},
        {0, 0755, 0, true, true},
        {0, 0777, colleague, false, true},
        {0, 03770, colleague, false, true},
        {stranger, 0770, colleague, false, true},
        {colleague, 0755, colleague, true, true},
    };
    for (const auto& [folder_owner, folder_mode, owner, linked, opens] : cases) {
        TemporaryDirectory directory;
        const std::string file = directory / "file", elsewhere = directory.path + ".other";
        write(file, "x");
        ASSERT_EQ(chown(file.c_str(), owner, 0), 0);
        ASSERT_EQ(chown(directory.path.c_str(), folder_owner, 0), 0);
        ASSERT_EQ(chmod(directory.path.c_str(), folder_mode), 0);
        ASSERT_TRUE(!linked || link(file.c_str(), elsewhere.c_str()) == 0);
        for (const int flags : {O_RDWR | O_CREAT, O_RDONLY}) {
            CaptureStderr();
            const int opened = open_guarded(file, flags);
            const std::string said = GetCapturedStderr();
            EXPECT_EQ(opened >= 0, opens || flags == O_RDONLY)
                << std::oct << folder_mode << " of " << std::dec << folder_owner << ", file of "
                << owner << (linked ? ", linked: " : ": ") << said;
            close(opened);
        }
        unlink(elsewhere.c_str());
    }
}
