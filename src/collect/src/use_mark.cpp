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
    file_.reset(open(unlocked.c_str(), O_RDONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    if (file_.number() >= 0 && flock(file_.number(), LOCK_SH | LOCK_NB) == 0)
        rename(unlocked.c_str(), file.c_str());
}

bool UseMark::is_abandoned(const std::string& directory, uid_t owner) {
    const OpenFile folder(open(directory.c_str(), O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    struct stat status {};
    if (fstat(folder.number(), &status) != 0 || status.st_uid != owner)
        return false;
    const OpenFile file(
        openat(folder.number(), mark_name().c_str(), O_RDWR | O_NOFOLLOW | O_CLOEXEC));
    return file.number() >= 0 && flock(file.number(), LOCK_EX | LOCK_NB) == 0;
}

} // namespace gorv::collect
