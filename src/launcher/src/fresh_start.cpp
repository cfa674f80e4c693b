#include "fresh_start.h"

#include "trindle/strings.h"

#include <sched.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <vector>

namespace {

// As many processors as Linux can have.
using Processors = std::array<cpu_set_t, 8>;

int count(const Processors& processors) {
    return CPU_COUNT_S(sizeof processors, processors.data());
}

// The soft limit, but no less than usual and no more than allowed.
std::string at_least(rlim_t usual, __rlimit_resource resource, rlim_t unit) {
    rlimit limit{};
    getrlimit(resource, &limit);
    const rlim_t value = std::min(std::max(limit.rlim_cur, usual), limit.rlim_max);
    return value == RLIM_INFINITY ? "unlimited" : std::to_string(value / unit);
}

} // namespace

std::string start_afresh() {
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
    return gorv::str::vect_to_str(kept, ", ");
}

std::string fresh_limits() {
    // Nobody limits the first five for all, so root may lift them altogether.
    return "{ for limit in t f d m v; do ulimit -$limit unlimited || ulimit -S$limit hard; done; "
           "for limit in l u i q; do ulimit -S$limit hard; done; ulimit -Sn " +
           at_least(1024, RLIMIT_NOFILE, 1) + "; ulimit -Ss " +
           at_least(8 << 20, RLIMIT_STACK, 1024) +
           "; echo 0 >/proc/self/oom_score_adj; } 2>/dev/null; ";
}
