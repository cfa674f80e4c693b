#include "trindle/log.h"
#include "trindle/output_log.h"

#include "temporary_directory.h"

#include <gtest/gtest.h>

#include <sys/inotify.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>
#include <iostream>

using namespace gorv::log;
using testing::internal::CaptureStderr;
using testing::internal::CaptureStdout;
using testing::internal::GetCapturedStderr;
using testing::internal::GetCapturedStdout;

namespace {

constexpr auto fresh = std::ios::out | std::ios::trunc;
constexpr auto append = std::ios::out | std::ios::app;

std::string content(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

} // namespace

TEST(ErrorLog, WritesRecordsUpToTheLevel) {
    CaptureStderr();
    ErrorLog(ERROR) << "seen " << 1 << "\n";
    ErrorLog(WARNING) << "not seen";
    ErrorLog(0).stream();
    EXPECT_EQ(GetCapturedStderr(), "seen 1\n\n\n");
}

TEST(ErrorLog, StaysReadableWhateverItQuotes) {
    CaptureStderr();
    ErrorLog(ERROR) << "n\u00f6de\t\x1B[2J \x9B[2J \xC2\x9B[2J \u202E\r\n  \u2192";
    EXPECT_EQ(GetCapturedStderr(), "n\u00f6de\t?[2J ?[2J ?[2J ??\n  \u2192\n");
}

TEST(OutputLog, AFileBehindStandardOutputKeepsWhatItHolds) {
    CaptureStdout();
    std::cout << "first" << std::flush;
    EXPECT_TRUE(OutputLog::set_out_streams("/dev/stdout", fresh));
    OutputLog() << " second";
    OutputLog::set_out_streams("", fresh);
    std::cout << " last" << std::flush;
    EXPECT_EQ(GetCapturedStdout(), "first second last");
}

TEST(OutputLog, OneStreamAtATime) {
    TemporaryDirectory directory;
    const std::string file = directory / "my results.log";

    CaptureStdout();
    EXPECT_TRUE(OutputLog::set_out_streams("", fresh));
    OutputLog() << "first";
    EXPECT_TRUE(OutputLog::set_out_streams(" " + file + " ", fresh));
    OutputLog() << "lost";
    EXPECT_TRUE(OutputLog::set_out_streams(file, fresh));
    OutputLog(OutputLog::RED) << "a" << 1;
    EXPECT_TRUE(OutputLog::set_out_streams(file, append));
    OutputLog() << "b";
    EXPECT_EQ(content(file), "a1b") << "text is in the file as soon as its piece ends";
    EXPECT_TRUE(OutputLog::set_out_streams("", fresh));
    OutputLog() << " last";
    EXPECT_EQ(GetCapturedStdout(), "first last");

    struct stat found {};
    stat(file.c_str(), &found);
    EXPECT_EQ(found.st_mode & 07777, 0660u);
}

TEST(OutputLog, AFileThatDoesNotOpenLeavesStandardOutput) {
    TemporaryDirectory directory;
    CaptureStdout();
    CaptureStderr();
    EXPECT_FALSE(OutputLog::set_out_streams(directory.path, fresh));
    OutputLog() << "text";
    EXPECT_EQ(GetCapturedStderr(), "Error opening output file " + directory.path + ".\n");
    EXPECT_EQ(GetCapturedStdout(), "text");

    struct stat found {};
    stat(directory.path.c_str(), &found);
    EXPECT_EQ(found.st_mode & 07777, 0700u) << "the folder got the mode of a results file";
}

// As for /dev/null, which a test must not risk.
TEST(OutputLog, WhatIsNoRegularFileKeepsItsMode) {
    TemporaryDirectory directory;
    const std::string pipe = directory / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    const std::fstream reader(pipe, std::ios::in | std::ios::out); // which waits for nobody
    EXPECT_TRUE(OutputLog::set_out_streams(pipe, fresh));
    OutputLog::set_out_streams("", fresh);
    EXPECT_EQ(std::filesystem::status(pipe).permissions(), std::filesystem::perms(0600));
}

// A second opening would wait for ever for a reader that has left.
TEST(OutputLog, AFifoIsOpenedOnce) {
    TemporaryDirectory directory;
    const std::string pipe = directory / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    const std::fstream reader(pipe, std::ios::in | std::ios::out);
    const int watch = inotify_init1(IN_NONBLOCK);
    ASSERT_GE(inotify_add_watch(watch, pipe.c_str(), IN_CLOSE_WRITE), 0);
    EXPECT_TRUE(OutputLog::set_out_streams(pipe, fresh));
    inotify_event closed{};
    EXPECT_EQ(read(watch, &closed, sizeof closed), -1);
    OutputLog::set_out_streams("", fresh);
    EXPECT_GT(read(watch, &closed, sizeof closed), 0);
    close(watch);
}

TEST(OutputLog, ColoursEndWithTheirPiece) {
    OutputLog::set_out_streams("", fresh);
    std::ostringstream plain, colored;
    OutputLog::singleton_obj->streams = {{&plain, false}, {&colored, true}};
    OutputLog(OutputLog::RED) << "red";
    OutputLog() << "!";
    CaptureStderr();
    EXPECT_THROW(OutputLog(static_cast<OutputLog::Colors>(3)), gorv::log::AlreadyLogged);
    EXPECT_EQ(GetCapturedStderr(), "invalid color 3\n");
    OutputLog::set_out_streams("", fresh);

    EXPECT_EQ(plain.str(), "red!");
    EXPECT_EQ(colored.str(), "\033[0;31mred\033[0m!");
}
