// Ends what a launcher runs on this host when the launcher's process is gone without having ended
// it, as after kill -9: pdsh and each ssh have sessions of their own, and wait for their nodes.
#pragma once

#include "trindle/open_file.h"

#include <sys/types.h>

#include <string>

namespace gorv::launcher {

class Guard {
public:
    Guard();
    ~Guard();
    Guard(const Guard&) = delete;
    Guard& operator=(const Guard&) = delete;

    // What has this in its environment, "NAME=value", is ended.
    const std::string& mark() const { return mark_; }

private:
    const std::string mark_;
    Pipe life_; // that the guard reads: it closes with this process
    pid_t id_ = 0;
};

} // namespace gorv::launcher
