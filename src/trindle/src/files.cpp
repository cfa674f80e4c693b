#include "trindle/files.h"

#include "trindle/at_end.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace gorv::fs {

namespace {

std::string name_template(const std::string& prefix, const std::string& directory) {
    return directory + "/" + prefix + "XXXXXX";
}

} // namespace

std::string abspath(const std::string& path) {
    std::error_code error;
    const std::string found = std::filesystem::canonical(path, error);
    if (!error)
        return found;
    log::ErrorLog(log::WARNING) << "Unable to determine the absolute path of " << path;
    return path;
}

std::string selfpath() {
    std::error_code error;
    const std::string found = std::filesystem::read_symlink("/proc/self/exe", error);
    if (error)
        log::ErrorLog(log::ERROR) << "error determining program path";
    return found;
}

std::string tmpfile(const std::string& prefix, const std::string& directory) {
    return tmpofile(prefix, directory, 0);
}

std::string tmpofile(const std::string& prefix, const std::string& directory, int open_flags) {
    std::string name = name_template(prefix, directory);
    const int file = mkostemp(name.data(), open_flags);
    if (file < 0 || close(file) != 0)
        log::ErrorLog(log::ERROR) << str::errno_text("Error creating temporary file");
    return name;
}

std::string tmpdir(const std::string& prefix, const std::string& directory) {
    std::string name = name_template(prefix, directory);
    if (mkdtemp(name.data()))
        return name;
    log::ErrorLog(log::ERROR) << str::errno_text("Error creating temporary folder");
    return "";
}

bool file_exists(const std::string& path) {
    std::error_code error;
    return std::filesystem::is_regular_file(path, error);
}

bool copy_file(const std::string& source, const std::string& target) {
    std::ifstream in(source, std::ios::binary);
    if (!in)
        return false; // before the target is touched
    std::ofstream out(target, std::ios::binary);
    out << in.rdbuf(); // fails when it copies nothing
    out.close();
    in.close();
    return out && in;
}

bool try_makedirs(const std::string& directory) {
    std::error_code error;
    if (std::filesystem::is_directory(directory, error)) {
        if (access(directory.c_str(), W_OK) == 0)
            return true;
        log::ErrorLog(log::ERROR) << "path exists but is not accessible for writing: " << directory;
        return false;
    }
    const std::string path = str::rstrip(directory, "/");
    for (std::size_t end = 0; end < path.size();) {
        end = std::min(path.find('/', end + 1), path.size());
        const std::string part = path.substr(0, end);
        const bool last = end == path.size();
        if (mkdir(part.c_str(), last ? 0770 : 0775) == 0) {
            // The umask must neither narrow the directory nor lock its parents.
            struct stat made {};
            if (stat(part.c_str(), &made) != 0 ||
                chmod(part.c_str(), last ? 0770 : (made.st_mode & 07777) | 0300) != 0)
                return false;
        } else if (!std::filesystem::is_directory(part, error)) {
            return false;
        }
    }
    return !path.empty();
}

bool is_trusted_owner(uid_t user) {
    const char* behind_sudo = std::getenv("SUDO_UID");
    return user == 0 || user == geteuid() || (behind_sudo && behind_sudo == std::to_string(user));
}

namespace {

// Empty unless a stranger may have put the entry there.
std::string why_refused(const struct stat& entry, const struct stat& folder, int flags) {
    const bool trusted = is_trusted_owner(entry.st_uid);
    if (S_ISLNK(entry.st_mode) || S_ISFIFO(entry.st_mode))
        return trusted                  ? ""
               : S_ISLNK(entry.st_mode) ? "is a link that belongs to another user"
                                        : "is a FIFO that belongs to another user";
    if (!S_ISREG(entry.st_mode) || (flags & O_ACCMODE) == O_RDONLY)
        return "";

    const bool for_everybody = folder.st_mode & S_IWOTH;
    const bool of_folders_owner = entry.st_uid == folder.st_uid;
    // One can make a hard link to a file that one may not write.
    if (entry.st_nlink > 1 &&
        (for_everybody || !(of_folders_owner || is_trusted_owner(folder.st_uid))))
        return "has another hard link, and other users may write to its folder";
    // Without the sticky bit a folder is meant to be shared, as everybody may replace its files.
    if (for_everybody && folder.st_mode & S_ISVTX && !of_folders_owner && !trusted)
        return "belongs to another user, and everybody may write to its folder";
    return "";
}

} // namespace

int open_guarded(const std::string& path, int flags, mode_t mode) {
    constexpr int most_links = 40; // as the kernel has it
    flags |= O_NOCTTY | O_CLOEXEC;
    std::filesystem::path name = path;
    for (int links = 0; links <= most_links; ++links) {
        if (flags & O_CREAT) // with O_EXCL it opens nothing that is there already
            if (const int made = open(name.c_str(), flags | O_EXCL, mode);
                made >= 0 || errno != EEXIST)
                return made;

        // All is asked of one and the same entry: its name may be given to another at any time.
        const int entry = open(name.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC);
        if (entry < 0)
            return -1;
        const AtEnd close_entry{[entry] { close(entry); }};
        struct stat status {};
        struct stat folder {};
        struct statfs system {};
        if (fstat(entry, &status) != 0 || fstatfs(entry, &system) != 0 ||
            stat((name.parent_path() / ".").c_str(), &folder) != 0)
            return -1;
        if (const std::string reason = why_refused(status, folder, flags); !reason.empty()) {
            log::ErrorLog(log::ERROR) << name.string() << " " << reason << ".";
            errno = EACCES;
            return -1;
        }
        if (S_ISFIFO(status.st_mode)) // its reader may leave between this opening and the caller's
            return fcntl(entry, F_DUPFD_CLOEXEC, 0);
        // Without O_CREAT, for which the kernel refuses others' files in sticky folders, also those
        // of the user behind sudo and of a group. A device may wait for ever. A file only does
        // until a file server has taken it back from a client, and would be refused otherwise.
        const int patience = S_ISREG(status.st_mode) ? 0 : O_NONBLOCK;
        if (!S_ISLNK(status.st_mode))
            return open(descriptor_path(entry).c_str(), (flags & ~O_CREAT) | patience);
        if (system.f_type == PROC_SUPER_MAGIC) // as /dev/fd/3, whose target may have no name
            return open(name.c_str(), flags, mode);
        char target[PATH_MAX + 1] = {};
        if (readlinkat(entry, "", target, PATH_MAX) < 0)
            return -1;
        name.replace_filename(target);
    }
    errno = ELOOP;
    return -1;
}

std::string descriptor_path(int file) {
    return "/proc/self/fd/" + std::to_string(file);
}

} // namespace gorv::fs
