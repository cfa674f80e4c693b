#include "sessions.h"

#include "trindle/strings.h"

#include <signal.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <chrono>
#include <thread>
#include <utility>

namespace gorv::launcher {

namespace {

// A file in memory. Unlike a pipe it takes any amount, and nobody has to read meanwhile.
class MemoryFile {
public:
    MemoryFile() : number_(memfd_create("launcher", MFD_CLOEXEC)) {}
    explicit MemoryFile(const std::string& text) : MemoryFile() {
        if (number_ >= 0 && pwrite(number_, text.data(), text.size(), 0) < 0)
            close(std::exchange(number_, -1));
    }
    MemoryFile(const MemoryFile&) = delete;
    MemoryFile& operator=(const MemoryFile&) = delete;
    ~MemoryFile() {
        if (number_ >= 0)
            close(number_);
    }

    int number() const { return number_; }

    std::string text() const {
        std::string all;
        std::array<char, 65536> part;
        for (ssize_t size;
             (size = pread(number_, part.data(), part.size(), static_cast<off_t>(all.size()))) > 0;)
            all.append(part.data(), static_cast<std::size_t>(size));
        return all;
    }

private:
    int number_;
};

std::vector<char*> pointers(std::vector<std::string>& texts) {
    std::vector<char*> all;
    for (std::string& text : texts)
        all.push_back(text.data());
    all.push_back(nullptr);
    return all;
}

int spawn(pid_t& id, std::vector<std::string>& arguments, std::vector<std::string>& variables,
          const std::array<int, 3>& files) {
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    for (int i = 0; i < 3; ++i)
        posix_spawn_file_actions_adddup2(&actions, files[i], i);

    // Commands that inherit ignored or blocked signals couldn't be ended by them.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t all, none;
    sigfillset(&all);
    sigemptyset(&none);
    posix_spawnattr_setsigdefault(&attributes, &all);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes,
                             POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK);

    std::vector<char*> environment = pointers(variables);
    environment.pop_back();
    for (char** variable = environ; *variable; ++variable)
        environment.push_back(*variable);
    environment.push_back(nullptr);

    const int error = posix_spawnp(&id, arguments[0].c_str(), &actions, &attributes,
                                   pointers(arguments).data(), environment.data());
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    return error;
}

} // namespace

Sessions::Outcome Sessions::run(std::vector<std::string> arguments, const std::string& input,
                                std::vector<std::string> variables) {
    Outcome outcome;
    const auto failed = [&](int error) {
        outcome.status = 127;
        outcome.error = str::errno_text("Unable to start " + arguments[0], error);
        return outcome;
    };
    const MemoryFile in(input), out, err;
    if (in.number() < 0 || out.number() < 0 || err.number() < 0)
        return failed(errno);
    pid_t id = 0;
    {
        const std::lock_guard guard(lock_);
        const int error =
            spawn(id, arguments, variables, {in.number(), out.number(), err.number()});
        if (error != 0)
            return failed(error);
        running_.insert(id);
    }
    siginfo_t info;
    while (waitid(P_PID, static_cast<id_t>(id), &info, WEXITED | WNOWAIT) != 0 && errno == EINTR) {
    }
    {
        // Its number is free for others once it is reaped, and must not be signalled then.
        const std::lock_guard guard(lock_);
        waitpid(id, &outcome.status, 0);
        running_.erase(id);
    }
    outcome.out = out.text();
    outcome.err = err.text();
    return outcome;
}

void Sessions::signal_all(int number) {
    const std::lock_guard guard(lock_);
    for (const pid_t id : running_)
        kill(-id, number);
}

bool Sessions::any_left() {
    const std::lock_guard guard(lock_);
    return !running_.empty();
}

void Sessions::end_all() {
    signal_all(SIGINT);
    for (int i = 0; i < 30 && any_left(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    signal_all(SIGKILL);
}

} // namespace gorv::launcher
