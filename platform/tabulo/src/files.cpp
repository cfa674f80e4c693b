#include "files.h"

#include "trindle/files.h"

#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <climits>
#include <vector>

namespace tabulo1 {

namespace {

const std::vector<std::string> JOURNAL = {"-journal"};
const std::vector<std::string> LOG = {"-wal", "-shm"}; // the second opens without a call from here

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

// The name is enough: in a folder where strangers may write, none of them can replace a file that
// isn't his. Whoever owns the folder could replace the database itself.
bool isStrangers(const std::string& path, const std::string& database) {
    struct stat file = {}, base = {};
    if (lstat(path.c_str(), &file) != 0)
        return false;
    const bool trusted = gorv::fs::is_trusted_owner(file.st_uid) ||
                         (stat(database.c_str(), &base) == 0 && mayWrite(file.st_uid, base));
    return !trusted || !S_ISREG(file.st_mode) || file.st_nlink != 1;
}

// SQLite would also take a file that a stranger makes at this moment. It gives an empty one the
// mode of the database.
bool make(const std::string& path) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    return file >= 0 && close(file) == 0;
}

// One of SQLite's own layers with some functions replaced.
class Layer : public sqlite3_vfs {
public:
    Layer(const char* name, sqlite3_vfs* below) : sqlite3_vfs(*below), below_(below) {
        zName = name;
        xOpen = openFile;
        xDelete = deleteFile;
        sqlite3_vfs_register(this, 0);
    }
    Layer(const Layer&) = delete;
    Layer& operator=(const Layer&) = delete;
    ~Layer() { sqlite3_vfs_unregister(this); }

private:
    static int openFile(sqlite3_vfs* layer, const char* path, sqlite3_file* file, int flags,
                        int* flagsUsed) {
        file->pMethods = nullptr; // SQLite would close it after a refusal
        if (flags & SQLITE_OPEN_SUPER_JOURNAL)
            return SQLITE_CANTOPEN;
        if (flags & (SQLITE_OPEN_MAIN_JOURNAL | SQLITE_OPEN_WAL)) {
            const std::string database = databaseOf(path);
            for (const std::string& ending : flags& SQLITE_OPEN_WAL ? LOG : JOURNAL) {
                const bool made = flags & SQLITE_OPEN_CREATE && make(database + ending);
                if (!made && isStrangers(database + ending, database))
                    return SQLITE_CANTOPEN;
            }
        }
        sqlite3_vfs* below = static_cast<Layer*>(layer)->below_;
        return below->xOpen(below, path, file, flags, flagsUsed);
    }

    static int deleteFile(sqlite3_vfs* layer, const char* path, int syncFolder) {
        if (isStrangers(path, databaseOf(path)))
            return SQLITE_IOERR_DELETE;
        sqlite3_vfs* below = static_cast<Layer*>(layer)->below_;
        return below->xDelete(below, path, syncFolder);
    }

    static std::string databaseOf(const std::string& path) {
        return path.substr(0, path.rfind('-'));
    }

    sqlite3_vfs* below_;
};

int makeLockDirectory(const char* path, mode_t mode) {
    return mkdir(path, mode & ~S_IWOTH);
}

// SQLite's layer that locks through a directory. Left to itself it asks for mode 777, and whoever
// can put a file in there keeps the lock from ever being given up.
sqlite3_vfs* directoryLocks() {
    sqlite3_vfs* layer = sqlite3_vfs_find("unix-dotfile");
    layer->xSetSystemCall(layer, "mkdir", reinterpret_cast<sqlite3_syscall_ptr>(makeLockDirectory));
    return layer;
}

} // namespace

const char* guardedFiles(bool lockWithDirectories) {
    if (lockWithDirectories) {
        static const Layer layer("tabulo-dotfile", directoryLocks());
        return layer.zName;
    }
    static const Layer layer("tabulo", sqlite3_vfs_find("unix"));
    return layer.zName;
}

std::string strangersFile(const std::string& database) {
    for (const std::vector<std::string>& endings : {JOURNAL, LOG})
        for (const std::string& ending : endings)
            if (isStrangers(database + ending, database))
                return database + ending;
    return "";
}

} // namespace tabulo1
