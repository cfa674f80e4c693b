// The launcher on this host alone. Whole runs test it over SSH.
#include "collect/collect_extension.h"
#include "temporary_directory.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <future>
#include <memory>
#include <thread>

using namespace std::chrono_literals;
using testing::HasSubstr;

extern "C" CollectExtension* create();
extern "C" void destroy(CollectExtension*);

class Launcher : public testing::Test {
protected:
    bool launch(const std::string& command, const std::string& environment_script = "") {
        const bool good = launcher->launch(command, {"localhost"}, timeout,
                                           {{"", ""}, {"ENV_PROP", environment_script}});
        detail = launcher->last_launch_detail();
        return good;
    }

    std::shared_ptr<CollectExtension> launcher{create(), destroy};
    std::time_t timeout = 100;
    std::string detail;
};

TEST_F(Launcher, RunsOneCommandInASessionOfItsOwn) {
    EXPECT_TRUE(launch("[[ 1 ]] && echo '100%' \"$GORV_NODE\"; echo wrong >&2"));
    EXPECT_EQ(detail, "localhost: 100% localhost\nlocalhost: wrong");
    EXPECT_FALSE(launch("echo gone; exit 3"));
    EXPECT_EQ(detail, "localhost: gone");

    EXPECT_TRUE(launch("ps -o sid= -p $$"));
    EXPECT_THAT(detail, Not(HasSubstr(" " + std::to_string(getsid(0)))));
}

TEST_F(Launcher, TellsACommandFromTheShellsGreeting) {
    const TemporaryDirectory directory;
    std::ofstream(directory / "start")
        << "echo 'Welcome: all' | tee /dev/stderr; printf 'to our '\n";
    setenv("BASH_ENV", (directory / "start").c_str(), 1);
    EXPECT_TRUE(launch("echo cluster"));
    unsetenv("BASH_ENV");
    EXPECT_EQ(detail, "localhost: cluster");
}

TEST_F(Launcher, SetsTheEnvironmentUp) {
    const TemporaryDirectory directory;
    std::ofstream(directory / "it's an env") << "export COLOR='light blue'\n";
    EXPECT_TRUE(launch("echo $COLOR", directory / "it's an env"));
    EXPECT_EQ(detail, "localhost: light blue");
}

TEST_F(Launcher, EndsACommandWhenTheTimeIsOver) {
    timeout = 1;
    EXPECT_FALSE(launch("sleep 60"));
    EXPECT_EQ(timeout, 0);
    EXPECT_THAT(detail, HasSubstr("The time for the whole collection is over."));
    EXPECT_FALSE(launch("echo more"));
    EXPECT_EQ(detail, "");
}

TEST_F(Launcher, IsEndedFromAnotherThread) {
    const auto start = std::chrono::steady_clock::now();
    auto good = std::async(std::launch::async, [&] { return launch("sleep 60"); });
    std::this_thread::sleep_for(300ms);
    std::time_t time = 10;
    EXPECT_TRUE(launcher->launch("echo", {"localhost"}, time, {}));
    launcher->finish_cleanup();
    EXPECT_FALSE(good.get());
    EXPECT_LT(std::chrono::steady_clock::now() - start, 5s);
}
