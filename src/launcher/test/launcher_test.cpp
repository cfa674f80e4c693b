// The launcher on this host alone. Whole runs test it over SSH.
#include "collect/collect_extension.h"
#include "temporary_directory.h"

#include <gmock/gmock.h>
#include <sys/resource.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <future>
#include <memory>
#include <thread>

using namespace std::chrono_literals;
using testing::HasSubstr;
using testing::StartsWith;

extern "C" CollectExtension* create();
extern "C" void destroy(CollectExtension*);

class SoftLimit {
public:
    SoftLimit(__rlimit_resource resource, rlim_t value) : resource_(resource) {
        getrlimit(resource, &before_);
        const rlimit lower{value, before_.rlim_max};
        setrlimit(resource, &lower);
    }
    ~SoftLimit() { setrlimit(resource_, &before_); }

private:
    __rlimit_resource resource_;
    rlimit before_{};
};

class Launcher : public testing::Test {
protected:
    Launcher() {
        setenv("GORV_SHARED_TEMP_DIR", "/tmp", 1);
        begin();
    }

    void begin() {
        launcher.reset(create(), destroy);
        EXPECT_TRUE(launcher->precheck({"localhost"}));
    }

    bool launch(const std::string& command, const std::string& environment_script = "/dev/null") {
        const bool good = launcher->launch(command, {"localhost"}, timeout,
                                           {{"", ""}, {"ENV_PROP", environment_script}});
        detail = launcher->last_launch_detail();
        return good;
    }

    std::shared_ptr<CollectExtension> launcher;
    std::time_t timeout = 100;
    std::string detail;
};

TEST_F(Launcher, RunsOneCommandInASessionOfItsOwn) {
    EXPECT_TRUE(launch("[[ 1 ]] && echo '100%' \"$GORV_NODE\"; echo wrong >&2"));
    EXPECT_EQ(detail, "localhost: 100% localhost\nlocalhost: wrong");
    EXPECT_TRUE(launch("printf 'as on a\\r\\nterminal\\r\\n'"));
    EXPECT_EQ(detail, "localhost: as on a\nlocalhost: terminal");
    EXPECT_FALSE(launch("echo gone; exit 3"));
    EXPECT_EQ(detail, "localhost: gone");

    EXPECT_TRUE(launch("ps -o sid= -p $$"));
    EXPECT_THAT(detail, Not(HasSubstr(" " + std::to_string(getsid(0)))));
}

TEST_F(Launcher, TellsACommandFromTheShellsGreeting) {
    const TemporaryDirectory directory;
    std::ofstream(directory / "start")
        << "echo 'Welcome: all' | tee /dev/stderr; printf 'to our '\n";
    EXPECT_TRUE(launch("echo cluster", directory / "start"));
    EXPECT_EQ(detail, "localhost: cluster");
}

TEST_F(Launcher, SetsTheEnvironmentUp) {
    const TemporaryDirectory directory;
    std::ofstream(directory / "it's an env") << "export COLOR='light blue'\n";
    setenv("OUR_OWN", "1", 1);
    EXPECT_TRUE(launch("echo $COLOR$OUR_OWN", directory / "it's an env"));
    EXPECT_EQ(detail, "localhost: light blue1");
    unsetenv("OUR_OWN");
}

// But the collection lets itself open more files than that.
TEST_F(Launcher, GivesCommandsTheCallersLimits) {
    const SoftLimit time(RLIMIT_CPU, 5000), files(RLIMIT_NOFILE, 200);
    begin();
    const SoftLimit more(RLIMIT_NOFILE, 300);
    EXPECT_TRUE(launch("ulimit -St; ulimit -Sn"));
    EXPECT_EQ(detail, "localhost: 5000\nlocalhost: 200");
}

TEST_F(Launcher, TellsWhyNothingStarts) {
    const int next = dup(0);
    close(next);
    const SoftLimit files(RLIMIT_NOFILE, static_cast<rlim_t>(next) + 2);
    EXPECT_FALSE(launch("echo"));
    EXPECT_EQ(detail, "Unable to start sh (24): Too many open files");
}

TEST_F(Launcher, LeavesNothingOfAFailedCommand) {
    const TemporaryDirectory directory;
    const std::string stubborn = "setsid bash -c 'trap \"\" TERM; echo $$ >" + (directory / "id") +
                                 "; sleep 60' &>/dev/null & until [ -s " + (directory / "id") +
                                 " ]; do :; done; ";
    const std::string running =
        "read id <" + (directory / "id") + "; [ -e /proc/$id/exe ]"; // not so a zombie
    EXPECT_TRUE(launch(stubborn));
    EXPECT_FALSE(launch("exit 1"));
    EXPECT_TRUE(launch(running)) << "what others have started stays";
    EXPECT_TRUE(launch(running + "; kill -9 $id; rm " + (directory / "id")));
    EXPECT_FALSE(launch(stubborn + "exit 3"));
    EXPECT_FALSE(launch(running));
}

TEST_F(Launcher, EndsACommandWhenTheTimeIsOver) {
    timeout = 1;
    EXPECT_FALSE(launch("sleep 60"));
    EXPECT_EQ(timeout, 0);
    EXPECT_THAT(detail, HasSubstr("The time for the whole collection is over."));
    EXPECT_FALSE(launch("echo more"));
    EXPECT_EQ(detail, "");
}

TEST_F(Launcher, EndsACommandThatPrintsWithoutEnd) {
    EXPECT_FALSE(launch("yes"));
    EXPECT_EQ(detail, "The command on localhost was given up: more than 16 MB were printed.");
}

// The node's name tells after how many seconds it logs in.
TEST_F(Launcher, LetsABusyHostLogInToOneNodeAfterAnother) {
    const TemporaryDirectory directory;
    std::ofstream(directory / "pdsh") << R"(#!/bin/bash
        while read node; do bash -c 'sleep ${0#n}; echo "$0: gorv> $0"' $node & done
        wait)";
    std::filesystem::permissions(directory / "pdsh", std::filesystem::perms::owner_all);
    const std::string path = getenv("PATH");
    setenv("PATH", ((directory / "") + ":" + path).c_str(), 1);
    timeout = 2;
    launcher.reset(create(), destroy);
    EXPECT_FALSE(launcher->launch("echo", {"n1", "n2", "n3", "n60"}, timeout, {{"", ""}}));
    EXPECT_THAT(launcher->last_launch_detail(),
                StartsWith("The login to n60 was ended: it took too long."));
    setenv("PATH", path.c_str(), 1);
}

TEST_F(Launcher, IsEndedFromAnotherThread) {
    const auto start = std::chrono::steady_clock::now();
    auto good = std::async(std::launch::async, [&] { return launch("sleep 60"); });
    std::this_thread::sleep_for(300ms);
    std::time_t time = 10;
    EXPECT_TRUE(launcher->launch("echo", {"localhost"}, time, {{"ENV_PROP", "/dev/null"}}));
    launcher->finish_cleanup();
    EXPECT_FALSE(good.get());
    EXPECT_LT(std::chrono::steady_clock::now() - start, 5s);
}
