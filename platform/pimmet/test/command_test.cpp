#include "pimmet/command.h"

#include "temporary_directory.h"

#include <gmock/gmock.h>

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <thread>

using gorv::util::cmd;

namespace {

std::string text(const std::vector<char>& bytes) {
    return {bytes.begin(), bytes.end()};
}

// Whether the process whose id is in the file is gone, soon.
bool ended(const std::string& file) {
    pid_t id = 0;
    std::ifstream(file) >> id;
    for (int i = 0; i < 100 && kill(id, 0) == 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return id > 0 && kill(id, 0) != 0;
}

} // namespace

TEST(Command, GivesBothOutputsAndTheStatus) {
    struct {
        const char* command;
        const char* out;
        const char* err;
        int status;
    } const cases[] = {
        {"printf 'a\\n'; printf b >&2; exit 3", "a\n", "b", 3},
        {"cat", "", "", 0}, // nothing to read
        {"kill -TERM $$", "", "", 128 + SIGTERM},
        {"trap 'kill 0' EXIT; echo a", "a\n", "", 128 + SIGTERM}, // and not us
        {"exec bash -c 'exec > >(sleep 0.2; sed s/^/a:/); echo b'", "a:b\n", "", 0},
        {"exit 124", "", "", cmd::TIMED_OUT},
        {"exit 153", "", "", cmd::TOO_LONG},
    };
    for (const auto& [command, out, err, status] : cases) {
        cmd run(command, 10);
        ASSERT_EQ(run.popen3(), 0) << command;
        EXPECT_EQ(text(run.out()), out) << command;
        EXPECT_EQ(text(run.err()), err) << command;
        EXPECT_EQ(run.exit_status(), status) << command;
        EXPECT_FALSE(run.timed_out() || run.too_long()) << command;
    }
}

TEST(Command, ReadsBothPipesTogether) {
    cmd run("head -c 1000000 /dev/zero >&2; head -c 3000000 /dev/zero", 30);
    ASSERT_EQ(run.popen3(), 0);
    EXPECT_EQ(run.err().size(), 1000000u);
    EXPECT_EQ(run.out().size(), 3000000u);
}

// Some programs enlarge their pipe, fill it and end at once.
TEST(Command, TakesAllThatIsLeftInALargePipe) {
    constexpr std::size_t size = 1 << 20;
    for (int i = 0; i < 20; ++i) {
        cmd run("exec perl -e 'fcntl(STDOUT, " + std::to_string(F_SETPIPE_SZ) +
                    ", 1 << 20); syswrite(STDOUT, \"x\" x (1 << 20))'",
                30);
        ASSERT_EQ(run.popen3(), 0);
        ASSERT_EQ(run.out().size(), size) << text(run.err());
    }
}

TEST(Command, DoesNotWaitForWhatRunsOnBehindIt) {
    TemporaryDirectory directory;
    cmd run("sleep 20 & echo $! >" + (directory / "id") + "; echo done", 10);
    ASSERT_EQ(run.popen3(), 0);
    EXPECT_EQ(text(run.out()), "done\n");
    EXPECT_LT(run.duration(), 5);

    pid_t id = 0;
    std::ifstream(directory / "id") >> id;
    EXPECT_EQ(kill(id, SIGKILL), 0) << "a service that a command has started stays";
}

TEST(Command, LeavesNothingBehindWhenItsTimeIsOver) {
    TemporaryDirectory directory;
    // The program's own child isn't the command's, though it is younger.
    pid_t own = 0;
    std::thread program([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        std::string name = "sleep", time = "20";
        char* const arguments[] = {name.data(), time.data(), nullptr};
        posix_spawnp(&own, "sleep", nullptr, nullptr, arguments, environ);
    });
    // One that has lost its parent and one in a session of its own, which ignore signals.
    cmd run("trap '' TERM INT; (sleep 20 & echo $! >" + (directory / "orphan") +
                "); setsid sh -c 'echo $$ >" + (directory / "session") +
                "; sleep 20; :' & while :; do echo y; done",
            1);
    ASSERT_EQ(run.popen3(), 0);
    EXPECT_EQ(run.exit_status(), cmd::TIMED_OUT);
    EXPECT_TRUE(run.timed_out());
    EXPECT_GE(run.duration(), 1);
    EXPECT_LT(run.duration(), 5);
    EXPECT_TRUE(text(run.out()).starts_with("y\n"));
    EXPECT_TRUE(ended(directory / "orphan"));
    EXPECT_TRUE(ended(directory / "session"));
    program.join();
    EXPECT_EQ(waitpid(own, nullptr, WNOHANG), 0) << "it has been ended";
    kill(own, SIGKILL);
    waitpid(own, nullptr, 0);
}

TEST(Command, EndsWhatNeverStopsPrinting) {
    for (const char* text : {"yes", "yes >&2"}) {
        cmd run(text, 60);
        ASSERT_EQ(run.popen3(), 0);
        EXPECT_EQ(run.exit_status(), cmd::TOO_LONG);
        EXPECT_TRUE(run.too_long());
        EXPECT_LT(run.duration(), 50);
        EXPECT_EQ(run.out().size() + run.err().size(), 65536u);
    }
}

TEST(Command, SaysWhyItCannotRun) {
    cmd run(std::string(1 << 20, ' '), 10);
    EXPECT_NE(run.popen3(), 0);
    EXPECT_EQ(errno, E2BIG);
}
