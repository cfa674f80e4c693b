#include "pimmet/command.h"

#include "trindle/classic_locale.h"
#include "trindle/log.h"
#include "trindle/open_file.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/ioctl.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <set>
#include <string_view>
#include <thread>
#include <utility>

namespace gorv::util {

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

// Enough to see what a command does that never stops printing.
constexpr std::size_t SAMPLE = 64 << 10;

std::mutex running; // held while a command runs
std::atomic<bool> stopped = false;

// One output stream of the command, read without waiting.
class Output : public Pipe {
public:
    explicit Output(std::vector<char>& text) : text_(text) {}

    bool open() { return Pipe::open() && fcntl(reading.number(), F_SETFL, O_NONBLOCK) == 0; }

    // Takes all that is there now: a command may have made its pipe larger than usual.
    // Forgets the pipe once everybody has closed it.
    void read() {
        int waiting = 0;
        ioctl(reading.number(), FIONREAD, &waiting);
        std::vector<char> part(std::max(waiting, 1));
        const ssize_t size = ::read(reading.number(), part.data(), part.size());
        if (size > 0)
            text_.insert(text_.end(), part.begin(), part.begin() + size);
        else if (size == 0)
            reading.reset();
    }

private:
    std::vector<char>& text_;
};

// As long as it lives, processes that lose their parent become our children
// instead of escaping to init.
class Subreaper {
public:
    Subreaper() {
        prctl(PR_GET_CHILD_SUBREAPER, &previous_);
        prctl(PR_SET_CHILD_SUBREAPER, 1L);
    }
    Subreaper(const Subreaper&) = delete;
    Subreaper& operator=(const Subreaper&) = delete;
    ~Subreaper() { prctl(PR_SET_CHILD_SUBREAPER, long{previous_}); }

private:
    int previous_ = 0;
};

struct Process {
    pid_t id = 0, parent = 0, group = 0;
    unsigned long long started = 0; // clock ticks after the system's start
    char state = 0;
    std::string name;
};

// A process that has just ended has no id here.
Process read_process(const std::string& id) {
    std::ifstream file("/proc/" + id + "/stat");
    std::string line;
    std::getline(file, line);
    // The name stands in brackets and may hold some itself.
    const std::size_t begin = line.find('('), end = line.rfind(')');
    Process process;
    if (end == std::string::npos)
        return process;
    process.name = line.substr(begin + 1, end - begin - 1);
    TextStream fields(line.substr(end + 1));
    fields >> process.state >> process.parent >> process.group;
    std::string skipped;
    for (int field = 6; field < 22; ++field)
        fields >> skipped;
    fields >> process.started;
    process.id = std::stoi(id);
    return process;
}

// What the shell and all that it starts have in their environment.
const std::string MARK = "GORV_COMMAND";

std::string mark() {
    static std::atomic<unsigned> commands = 0;
    return MARK + "=" + std::to_string(getpid()) + "." + std::to_string(++commands);
}

bool has_in_environment(pid_t id, const std::string& variable) {
    std::ifstream file("/proc/" + std::to_string(id) + "/environ");
    for (std::string entry; std::getline(file, entry, '\0');)
        if (entry == variable)
            return true;
    return false;
}

// Tells which processes a command has started. Without a command all count that this process has.
class Family {
public:
    Family() = default;
    Family(pid_t shell, std::string variable) : shell_(shell), variable_(std::move(variable)) {}

    // Those that there are now. One without its parent has become our child, as the program's
    // own children are.
    std::vector<Process> members() {
        std::vector<Process> all, found;
        std::error_code error;
        for (const auto& entry : std::filesystem::directory_iterator("/proc", error)) {
            const std::string name = entry.path().filename();
            if (name.find_first_not_of("0123456789") == std::string::npos)
                all.push_back(read_process(name));
        }
        for (const Process& process : all)
            if (process.parent == getpid() && belongs(process))
                found.push_back(process);
        for (std::size_t i = 0; i < found.size(); ++i)
            for (const Process& process : all)
                if (process.id != 0 && process.parent == found[i].id)
                    found.push_back(process);
        // A process that has ended has no environment any more.
        for (const Process& process : found)
            known_.emplace(process.id, process.started);
        return found;
    }

private:
    bool belongs(const Process& child) const {
        return shell_ == 0 || child.group == shell_ || known_.contains({child.id, child.started}) ||
               has_in_environment(child.id, variable_);
    }

    pid_t shell_ = 0;
    std::string variable_;
    std::set<std::pair<pid_t, unsigned long long>> known_;
};

// Ends them all. A process that hangs in the kernel, as on a dead network mount, is given up after
// a while.
void kill_family(Family family) {
    for (const auto give_up = Clock::now() + 5s;;) {
        std::vector<Process> members = family.members();
        // Killed ones wait for their parent to notice, which is us in the end.
        std::erase_if(members, [](const Process& process) {
            return waitpid(process.id, nullptr, WNOHANG) == process.id || process.state == 'Z';
        });
        if (members.empty())
            return;
        if (Clock::now() > give_up) {
            for (const Process& process : members)
                log::ErrorLog(log::ERROR) << "Process " << process.id << " (" << process.name
                                          << ") is out of time and can't be ended.";
            return;
        }
        for (const Process& process : members)
            kill(process.id, SIGKILL);
        std::this_thread::sleep_for(5ms);
    }
}

// In a process group of its own: "kill 0" is a common way to end what one has started.
int spawn_shell(pid_t& id, const std::string& text, std::string variable, int out, int err) {
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_adddup2(&actions, out, STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&actions, err, STDERR_FILENO);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP);
    std::string command = text;
    char shell[] = "sh", option[] = "-c";
    char* const arguments[] = {shell, option, command.data(), nullptr};
    std::vector<char*> environment = {variable.data()};
    for (char** entry = environ; *entry; ++entry)
        if (!std::string_view(*entry).starts_with(MARK + "="))
            environment.push_back(*entry);
    environment.push_back(nullptr);
    const int error =
        posix_spawn(&id, "/bin/sh", &actions, &attributes, arguments, environment.data());
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    return error;
}

} // namespace

void cmd::stop_all() {
    stopped = true;
    const std::lock_guard ended(running);
    // A signal to all may have ended only the shell.
    const Subreaper subreaper;
    kill_family({});
}

int cmd::popen3() {
    const std::lock_guard guard(running);
    if (stopped) {
        errno = ECANCELED;
        return -1;
    }
    out_.clear();
    err_.clear();
    Output out(out_), err(err_);
    if (!out.open() || !err.open())
        return -1;

    const Subreaper subreaper;
    const auto start = Clock::now();
    // A year is for ever, and keeps the sum within the clock's range.
    auto deadline = start + std::chrono::seconds(std::clamp<std::time_t>(seconds_, 0, 31536000));
    pid_t shell = 0;
    const std::string variable = mark();
    if ((errno = spawn_shell(shell, text_, variable, out.writing.number(), err.writing.number())) !=
        0)
        return -1;
    out.writing.reset();
    err.writing.reset();

    OpenFile end(syscall(SYS_pidfd_open, shell, 0));
    const auto seconds = [start] {
        return std::chrono::duration<double>(Clock::now() - start).count();
    };
    int status = 0;
    pid_t ended = 0;
    timed_out_ = too_long_ = false;
    while (Clock::now() < deadline && !too_long_ && !stopped &&
           (ended == 0 || out.reading.number() >= 0 || err.reading.number() >= 0)) {
        pollfd events[] = {{out.reading.number(), POLLIN, 0},
                           {err.reading.number(), POLLIN, 0},
                           {end.number(), POLLIN, 0}};
        poll(events, std::size(events), 100); // also looks at the clock
        if (ended == 0 && (ended = waitpid(shell, &status, WNOHANG)) != 0) {
            // A filter behind the shell may still have something to say. What the shell has left
            // for good holds the pipes open, too, and isn't waited for.
            duration_ = seconds();
            end.reset();
            deadline = Clock::now() + 1s;
        }
        out.read();
        err.read();
        too_long_ = out_.size() + err_.size() > LENGTH_LIMIT;
    }
    if (ended < 0)
        return -1;
    if (ended == 0) {
        kill_family({shell, variable});
        duration_ = seconds();
        out.read();
        err.read();
        too_long_ = out_.size() + err_.size() > LENGTH_LIMIT;
        timed_out_ = !too_long_ && !stopped;
    }
    if (too_long_)
        for (auto* text : {&out_, &err_}) {
            text->resize(std::min(text->size(), SAMPLE));
            text->shrink_to_fit();
        }
    exit_status_ = too_long_             ? TOO_LONG
                   : ended == 0          ? TIMED_OUT
                   : WIFSIGNALED(status) ? 128 + WTERMSIG(status)
                                         : WEXITSTATUS(status);
    return 0;
}

} // namespace gorv::util
