#include "fresh_start.h"

#include <sched.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <fstream>
#include <map>

namespace {

// As many processors as Linux can have.
using Processors = std::array<cpu_set_t, 8>;

int count(const Processors& processors) {
    return CPU_COUNT_S(sizeof processors, processors.data());
}

struct Limit {
    char option; // of bash's ulimit, which counts in units of so many
    __rlimit_resource resource;
    rlim_t unit;
    bool is_rare = false; // nobody limits it for all, but a batch job may have it
};

constexpr Limit LIMITS[] = {
    {'t', RLIMIT_CPU, 1, true},    {'f', RLIMIT_FSIZE, 1024, true}, {'d', RLIMIT_DATA, 1024, true},
    {'m', RLIMIT_RSS, 1024, true}, {'v', RLIMIT_AS, 1024, true},    {'c', RLIMIT_CORE, 1024},
    {'i', RLIMIT_SIGPENDING, 1},   {'l', RLIMIT_MEMLOCK, 1024},     {'n', RLIMIT_NOFILE, 1},
    {'q', RLIMIT_MSGQUEUE, 1},     {'s', RLIMIT_STACK, 1024},       {'u', RLIMIT_NPROC, 1},
};

// What /proc tells of a process, by name.
using Status = std::map<std::string, std::string>;

Status read_status(const std::string& id) {
    Status status;
    std::ifstream file("/proc/" + id + "/status"), login("/proc/" + id + "/sessionid");
    for (std::string line; std::getline(file, line);)
        if (const std::size_t colon = line.find(":\t"); colon != line.npos)
            status[line.substr(0, colon)] = line.substr(colon + 2);
    std::getline(login, status["login"]);
    return status;
}

// The outermost process of this user and login: it still has what the login began with.
Status find_first_process() {
    Status first = read_status("self");
    // These two change their own limits, but not those of what they start.
    for (Status next = first; next["Uid"] == first["Uid"] && next["login"] == first["login"] &&
                              next["Name"] != "sudo" && next["Name"] != "systemd";
         next = read_status(next["PPid"]))
        first = next;
    return first;
}

// Whether this user has logged in himself, and by SSH as to the other nodes. By sudo or su he has
// limits of another's login, by cron, in a batch job or a service those of a daemon; what a login
// of his own would get isn't known then.
bool is_own_login(Status& first) {
    std::ifstream file("/proc/self/loginuid");
    uid_t user = 0;
    return file >> user && user == getuid() && first["Name"].starts_with("sshd");
}

// Whether this process may have so high a limit.
bool may_have(rlim_t value, __rlimit_resource resource, const rlimit& own) {
    const rlimit higher{own.rlim_cur, value};
    if (value <= own.rlim_max)
        return true;
    const bool good = setrlimit(resource, &higher) == 0;
    setrlimit(resource, &own);
    return good;
}

} // namespace

std::vector<std::string> start_afresh() {
    std::vector<std::string> kept;

    setpriority(PRIO_PROCESS, 0, 0);
    if (const int niceness = getpriority(PRIO_PROCESS, 0); niceness > 0)
        kept.push_back("niceness " + std::to_string(niceness));
    const sched_param none{};
    if (sched_setscheduler(0, SCHED_OTHER, &none) != 0)
        kept.emplace_back("a low scheduling policy");

    // The first process has those that new sessions get: not all, where some are set apart.
    Processors usual{}, own{};
    if (sched_getaffinity(1, sizeof usual, usual.data()) == 0) {
        sched_setaffinity(0, sizeof usual, usual.data()); // keeps to the control group's
        if (sched_getaffinity(0, sizeof own, own.data()) == 0 && count(own) < count(usual))
            kept.push_back(std::to_string(count(own)) + " of " + std::to_string(count(usual)) +
                           " processors");
    }

    // The C library has no functions for these: the default priority for disks, and memory from
    // wherever it is nearest.
    constexpr int this_thread = 1;
    syscall(SYS_ioprio_set, this_thread, 0, 0);
    syscall(SYS_set_mempolicy, 0, nullptr, 0);
    return kept;
}

FreshShell fresh_shell() {
    Status first = find_first_process();
    const bool is_known = is_own_login(first);
    FreshShell shell;
    shell.commands =
        "{ cd ~ || cd /; umask " + first["Umask"] + "; echo 0 >/proc/self/oom_score_adj; ";
    for (const auto& [option, resource, unit, is_rare] : LIMITS) {
        const auto text = [unit = unit](rlim_t value) {
            return value == RLIM_INFINITY ? "unlimited" : std::to_string(value / unit);
        };
        rlimit own{}, usual{};
        getrlimit(resource, &own);
        if (prlimit(std::atoi(first["Pid"].c_str()), resource, nullptr, &usual) != 0)
            usual = own;
        if (!is_known)
            usual.rlim_cur = is_rare ? RLIM_INFINITY : std::min(usual.rlim_cur, own.rlim_max);
        const std::string soft = std::string("ulimit -S") + option + " ",
                          both = std::string("ulimit -") + option + " ";
        shell.commands += soft + text(usual.rlim_cur) + " || " + both + text(usual.rlim_cur) +
                          " || " + soft + "hard; ";
        const bool is_kept = !may_have(usual.rlim_cur, resource, own);
        if (is_kept)
            shell.kept.push_back(both + text(own.rlim_max));
        if (is_kept || !is_known)
            shell.foreign_options += option;
    }
    shell.commands += "} 2>/dev/null; ";
    return shell;
}
