// Lets this process open more files than it could before, as far as the system allows, for as
// long as the object lives.
#pragma once

#include <sys/resource.h>

#include <algorithm>

namespace gorv::collect {

class MoreOpenFiles {
public:
    explicit MoreOpenFiles(rlim_t count) {
        getrlimit(RLIMIT_NOFILE, &before_);
        const rlimit more{std::min(before_.rlim_cur + count, before_.rlim_max), before_.rlim_max};
        setrlimit(RLIMIT_NOFILE, &more);
    }
    ~MoreOpenFiles() { setrlimit(RLIMIT_NOFILE, &before_); }
    MoreOpenFiles(const MoreOpenFiles&) = delete;
    MoreOpenFiles& operator=(const MoreOpenFiles&) = delete;

private:
    rlimit before_{};
};

} // namespace gorv::collect
