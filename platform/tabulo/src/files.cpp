#include "files.h"

#include "trindle/at_end.h"
#include "trindle/files.h"

#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <mutex>
#include <set>
#include <string_view>
#include <vector>

namespace tabulo1 {

namespace {

constexpr std::string_view ENDINGS[] = {"-journal", "-wal", "-shm"};

// Whoever may write the database gains nothing by a file beside it.
bool mayWrite(uid_t user, const struct stat& database) {
    if (user == database.st_uid || database.st_mode & S_IWOTH)
        return true;
    const passwd* known = database.st_mode & S_IWGRP ? getpwuid(user) : nullptr;
    if (!known)
        return false;
    std::vector<gid_t> groups(NGROUPS_MAX);
    int count = NGROUPS_MAX;
    getgrouplist(known->pw_name, known->pw_gid, groups.data(), &count);
    groups.resize(count);
    return std::ranges::find(groups, database.st_gid) != groups.end();
}

// Neither a stranger's file nor one that a link gave its name: whoever may write the folder can
// make one to any file.
bool isTrusted(const struct stat& file, const std::string& database) {
    struct stat base = {};
    return S_ISREG(file.st_mode) && file.st_nlink == 1 &&
           (gorv::fs::is_trusted_owner(file.st_uid) ||
            (stat(database.c_str(), &base) == 0 && mayWrite(file.st_uid, base)));
}

// What is judged is what will be opened, as a stranger may give its name to another file at any
// time. It isn't opened before: to close it would give up this process's locks on it.
int openTrusted(const char* path, const std::string& database, int flags) {
    const int entry = open(path, O_PATH | O_NOFOLLOW | O_CLOEXEC);
    if (entry < 0)
        return -1;
    const gorv::AtEnd closeEntry{[entry] { close(entry); }};
    struct stat file = {};
    if (fstat(entry, &file) == 0 && isTrusted(file, database))
        return open(gorv::fs::descriptor_path(entry).c_str(), flags & ~(O_CREAT | O_NOFOLLOW));
    errno = EACCES;
    return -1;
}

// The databases that were opened through a layer from here.
class Databases {
public:
    void add(const std::string& path) {
        const std::lock_guard lock(mutex_);
        paths_.insert(path);
    }
    bool has(const std::string& path) {
        const std::lock_guard lock(mutex_);
        return paths_.contains(path);
    }

private:
    std::mutex mutex_;
    std::set<std::string> paths_;
} databases;

// The database that a file is beside; empty when it is another file.
std::string databaseOf(std::string_view path) {
    for (const std::string_view ending : ENDINGS)
        if (path.ends_with(ending))
            if (const std::string base(path.substr(0, path.size() - ending.size()));
                databases.has(base))
                return base;
    return "";
}

// Takes the place of open(2) in SQLite. Everything goes through it, also shared memory, for which
// no layer is asked, and the files of a program that uses SQLite beside this library.
int openFile(const char* path, int flags, int mode) {
    const std::string database = databaseOf(path);
    if (database.empty())
        return open(path, flags, mode);
    constexpr int MOST_TRIES = 100; // another process may make and remove it at the same time
    for (int i = 0; i < MOST_TRIES; ++i) {
        if (flags & O_CREAT)
            if (const int made = open(path, flags | O_EXCL, mode); made >= 0 || errno != EEXIST)
                return made;
        const int file = openTrusted(path, database, flags);
        if (file >= 0 || errno != ENOENT || !(flags & O_CREAT))
            return file;
    }
    return -1;
}

// One of SQLite's own layers, but for what is said in the header.
class Layer : public sqlite3_vfs {
public:
    Layer(const char* name, sqlite3_vfs* below) : sqlite3_vfs(*below), below_(below) {
        zName = name;
        xOpen = openThrough;
        sqlite3_vfs_register(this, 0);
    }
    Layer(const Layer&) = delete;
    Layer& operator=(const Layer&) = delete;
    ~Layer() { sqlite3_vfs_unregister(this); }

private:
    static int openThrough(sqlite3_vfs* layer, const char* path, sqlite3_file* file, int flags,
                           int* flagsUsed) {
        if (flags & SQLITE_OPEN_SUPER_JOURNAL) {
            file->pMethods = nullptr; // SQLite would close it
            return SQLITE_CANTOPEN;
        }
        if (flags & SQLITE_OPEN_MAIN_DB)
            databases.add(path);
        sqlite3_vfs* below = static_cast<Layer*>(layer)->below_;
        return below->xOpen(below, path, file, flags, flagsUsed);
    }

    sqlite3_vfs* below_;
};

// One of the system calls that all of SQLite's layers share.
class SystemCall {
public:
    template <class Function>
    SystemCall(const char* name, Function* function)
        : name_(name), before_(layer_->xGetSystemCall(layer_, name)) {
        layer_->xSetSystemCall(layer_, name, reinterpret_cast<sqlite3_syscall_ptr>(function));
    }
    SystemCall(const SystemCall&) = delete;
    SystemCall& operator=(const SystemCall&) = delete;
    ~SystemCall() { layer_->xSetSystemCall(layer_, name_, before_); }

private:
    sqlite3_vfs* layer_ = sqlite3_vfs_find("unix");
    const char* name_;
    sqlite3_syscall_ptr before_;
};

int makeLockDirectory(const char* path, mode_t mode) {
    return mkdir(path, mode & ~S_IWOTH);
}

} // namespace

const char* guardedFiles(bool lockWithDirectories) {
    // Left to itself SQLite asks for mode 777, and whoever can put a file into a lock's directory
    // keeps the lock from ever being given up.
    static const SystemCall mkdirCall("mkdir", makeLockDirectory);
    static const SystemCall openCall("open", openFile);
    static const Layer withDirectories("tabulo-dotfile", sqlite3_vfs_find("unix-dotfile"));
    static const Layer layer("tabulo", sqlite3_vfs_find("unix"));
    return (lockWithDirectories ? withDirectories : layer).zName;
}

std::string strangersFile(const std::string& database) {
    for (const std::string_view ending : ENDINGS) {
        const std::string path = database + std::string(ending);
        struct stat file = {};
        if (lstat(path.c_str(), &file) == 0 && !isTrusted(file, database))
            return path;
    }
    return "";
}

} // namespace tabulo1
