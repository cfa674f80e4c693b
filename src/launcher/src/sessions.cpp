#include "sessions.h"

#include "start_program.h"
#include "trindle/open_file.h"
#include "trindle/strings.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

namespace gorv::launcher {

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

// Takes what is there now. Forgets the pipe once everybody has closed it. False when there was
// nothing.
bool read_some(Pipe& pipe, Sessions::Stream stream, Sessions::Watch& watch) {
    std::array<char, 65536> part;
    const ssize_t size = read(pipe.reading.number(), part.data(), part.size());
    if (size == 0)
        pipe.reading.reset();
    if (size <= 0)
        return false;
    watch.take({part.data(), static_cast<std::size_t>(size)}, stream);
    return true;
}

// Where the embedding program ignores SIGCHLD, nothing is left to wait for.
bool has_ended(pid_t id) {
    siginfo_t info{}; // keeps no process while the program runs
    return waitid(P_PID, static_cast<id_t>(id), &info, WEXITED | WNOWAIT | WNOHANG) != 0 ||
           info.si_pid == id;
}

// Returns when the program has ended. What it has left in the background may print on, and isn't
// waited for.
void follow(pid_t id, Pipe& out, Pipe& err, Sessions::Watch& watch) {
    const OpenFile end(static_cast<int>(syscall(SYS_pidfd_open, id, 0)));
    for (auto looked = Clock::now(); !has_ended(id);) {
        std::array<pollfd, 3> events = {{{out.reading.number(), POLLIN, 0},
                                         {err.reading.number(), POLLIN, 0},
                                         {end.number(), POLLIN, 0}}};
        poll(events.data(), events.size(), 100);
        read_some(out, Sessions::OUT, watch);
        read_some(err, Sessions::ERR, watch);
        if (const auto now = Clock::now(); now - looked >= 100ms) {
            looked = now;
            watch.look(id);
        }
    }
    // A pipe holds no more than this, unless somebody still fills it.
    for (int i = 0; i < 16 && read_some(out, Sessions::OUT, watch); ++i) {
    }
    for (int i = 0; i < 16 && read_some(err, Sessions::ERR, watch); ++i) {
    }
}

} // namespace

std::vector<pid_t> children(pid_t id) {
    std::vector<pid_t> all;
    std::error_code error;
    const std::string tasks = "/proc/" + std::to_string(id) + "/task";
    for (std::filesystem::directory_iterator task(tasks, error), end; !error && task != end;
         task.increment(error)) {
        std::ifstream file(task->path() / "children");
        for (std::string child; file >> child;)
            all.push_back(std::stoi(child));
    }
    return all;
}

Sessions::Outcome Sessions::run(const std::vector<std::string>& arguments, const std::string& input,
                                Watch& watch, std::vector<std::string> variables) {
    Outcome outcome;
    const auto failed = [&](int error) {
        outcome.status = 127;
        outcome.error = str::errno_text("Unable to start " + arguments[0], error);
        return outcome;
    };
    const OpenFile in(memfd_create("launcher", MFD_CLOEXEC));
    Pipe out, err;
    if (in.number() < 0 || pwrite(in.number(), input.data(), input.size(), 0) < 0 || !out.open() ||
        !err.open())
        return failed(errno);
    for (const Pipe* pipe : {&out, &err})
        fcntl(pipe->reading.number(), F_SETFL, O_NONBLOCK);
    variables.push_back(guard_.mark());
    pid_t id = 0;
    {
        const std::lock_guard guard(lock_);
        const int error = start_program(id, arguments, variables,
                                        {in.number(), out.writing.number(), err.writing.number()});
        if (error != 0)
            return failed(error);
        running_.insert(id);
    }
    out.writing.reset();
    err.writing.reset();
    follow(id, out, err, watch);

    // Its number is free for others once it is reaped, and must not be signalled then.
    const std::lock_guard guard(lock_);
    waitpid(id, &outcome.status, 0);
    running_.erase(id);
    return outcome;
}

void Sessions::signal_all(int number) {
    const std::lock_guard guard(lock_);
    for (const pid_t id : running_) {
        for (const pid_t child : children(id))
            kill(child, number);
        kill(-id, number);
    }
}

bool Sessions::any_left() {
    const std::lock_guard guard(lock_);
    return !running_.empty();
}

void Sessions::end_all() {
    signal_all(SIGINT);
    for (int i = 0; i < 30 && any_left(); ++i)
        std::this_thread::sleep_for(100ms);
    signal_all(SIGKILL);
}

} // namespace gorv::launcher
