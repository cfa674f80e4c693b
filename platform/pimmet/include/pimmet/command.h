#pragma once

#include <cstddef>
#include <cstdint>
#include <ctime>
#include <string>
#include <vector>

namespace gorv::util {

// A shell command that can't outstay its time nor flood the memory, and leaves no process
// behind when it tries to. Signals that it sends to its process group reach nobody else.
//
//     util::cmd command("ls /", 10);
//     if (command.popen3() != 0)
//         ... // errno says why it couldn't run
class cmd {
public:
    static constexpr std::int32_t TIMED_OUT = 124;
    static constexpr std::int32_t TOO_LONG = 153;         // as a shell says it of a file: SIGXFSZ
    static constexpr std::size_t LENGTH_LIMIT = 64 << 20; // bytes of both outputs

    cmd(std::string text, std::time_t seconds) : text_(std::move(text)), seconds_(seconds) {}

    // Runs the command to its end, with nothing on its standard input. What it has left in the
    // background may still print for a second, and then runs on. One command at a time in a
    // process.
    int popen3();

    // Ends the command that runs and every other child of this process, and lets no command
    // start any more. For another thread.
    static void stop_all();

    const std::vector<char>& out() const { return out_; }
    const std::vector<char>& err() const { return err_; }
    // The shell's own, 128 + n when signal n ended it, TIMED_OUT or TOO_LONG when it was
    // killed. Of outputs that were too long only the beginning is here.
    std::int32_t exit_status() const { return exit_status_; }
    // A command may end with the same two numbers by itself.
    bool timed_out() const { return timed_out_; }
    bool too_long() const { return too_long_; }
    double duration() const { return duration_; } // seconds

private:
    std::string text_;
    std::time_t seconds_;
    std::vector<char> out_, err_;
    std::int32_t exit_status_ = 0;
    bool timed_out_ = false, too_long_ = false;
    double duration_ = 0;
};

} // namespace gorv::util
