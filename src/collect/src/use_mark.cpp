#include "use_mark.h"

#include "trindle/hosts.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>

namespace gorv::collect {

namespace {

// On many shared file systems one host doesn't see the locks of another, so each judges only
// its own marks.
std::string mark_name() {
    return "in_use_on_" + gorv::host_name();
}

} // namespace

UseMark::UseMark(const std::string& directory) {
    // The file gets its name once it is locked, so that nobody finds it without a lock.
    const std::string file = directory + "/" + mark_name(), unlocked = file + ".new";
    file_ = open(unlocked.c_str(), O_RDONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file_ >= 0 && flock(file_, LOCK_SH | LOCK_NB) == 0)
        rename(unlocked.c_str(), file.c_str());
}

UseMark::~UseMark() {
    if (file_ >= 0)
        close(file_);
}

bool UseMark::is_abandoned(const std::string& directory, uid_t owner) {
    const int folder = open(directory.c_str(), O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    if (folder < 0)
        return false;
    struct stat status {};
    const bool is_own = fstat(folder, &status) == 0 && status.st_uid == owner;
    const int file =
        is_own ? openat(folder, mark_name().c_str(), O_RDWR | O_NOFOLLOW | O_CLOEXEC) : -1;
    close(folder);
    if (file < 0)
        return false;
    const bool abandoned = flock(file, LOCK_EX | LOCK_NB) == 0;
    close(file);
    return abandoned;
}

} // namespace gorv::collect
