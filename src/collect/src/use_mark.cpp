#include "use_mark.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdio>

namespace {

constexpr const char* NAME = "/in_use";

} // namespace

UseMark::UseMark(const std::string& directory) {
    // The file gets its name once it is locked, so that nobody finds it without a lock.
    const std::string file = directory + NAME, unlocked = file + ".new";
    file_ = open(unlocked.c_str(), O_RDONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file_ >= 0 && flock(file_, LOCK_SH | LOCK_NB) == 0)
        rename(unlocked.c_str(), file.c_str());
}

UseMark::~UseMark() {
    if (file_ >= 0)
        close(file_);
}

bool UseMark::is_abandoned(const std::string& directory) {
    const int file = open((directory + NAME).c_str(), O_RDWR | O_CLOEXEC);
    if (file < 0)
        return false;
    const bool abandoned = flock(file, LOCK_EX | LOCK_NB) == 0;
    close(file);
    return abandoned;
}
