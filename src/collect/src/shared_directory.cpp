#include "shared_directory.h"

#include "trindle/files.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>

namespace gorv::collect {

namespace {

// With "/" or "/." behind it, lstat wouldn't see that it is a link.
std::string without_ending(std::string path) {
    while (path.size() > 1 && (path.ends_with('/') || path.ends_with("/.")))
        path.pop_back();
    return path;
}

} // namespace

bool is_safe_to_share(const std::string& directory) {
    const auto refused = [&](const std::string& why) {
        log::ErrorLog(log::ERROR) << "The shared directory " << directory << " " << why;
        return false;
    };
    struct stat name {};
    struct stat target {};
    if (lstat(without_ending(directory).c_str(), &name) != 0 ||
        stat(directory.c_str(), &target) != 0)
        return refused(str::errno_text("can't be looked at"));
    if ((target.st_mode & S_IWOTH) && !(target.st_mode & S_ISVTX))
        return refused("can be written by everybody and lacks the sticky bit. Anybody could have "
                       "the nodes run his commands.");
    if (geteuid() != 0)
        return true;
    for (const uid_t owner : {name.st_uid, target.st_uid})
        if (!fs::is_trusted_owner(owner) && owner != owner_of_new_files(directory))
            return refused("belongs to user " + std::to_string(owner) +
                           ", who could have the nodes run his commands as root. Set "
                           "GORV_SHARED_TEMP_DIR to one of root's own.");
    return true;
}

// The open file is asked, as its name may be given to another at once.
uid_t owner_of_new_files(const std::string& directory) {
    std::string path = directory + "/.gorv-ownerXXXXXX";
    const int file = mkstemp(path.data());
    if (file < 0)
        return geteuid();
    struct stat status {};
    const bool known = fstat(file, &status) == 0;
    close(file);
    unlink(path.c_str());
    return known ? status.st_uid : geteuid();
}

} // namespace gorv::collect
