// Tells other collections that a directory is in use, until this process ends in whatever way.
#pragma once

#include "trindle/open_file.h"

#include <sys/types.h>

#include <string>

namespace gorv::collect {

class UseMark {
public:
    // Without a mark, as where the file system has no locks, nobody takes the directory for
    // abandoned.
    explicit UseMark(const std::string& directory);

    // Whether a process of this host has marked the directory and is gone. Never true of a link, or
    // of what hasn't that owner.
    static bool is_abandoned(const std::string& directory, uid_t owner);

private:
    OpenFile file_;
};

} // namespace gorv::collect
