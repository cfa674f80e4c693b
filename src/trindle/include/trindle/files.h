// File-system functions. None throws: failures are logged where it says so, and
// show in the result.
#pragma once

#include <sys/types.h>

#include <string>

namespace gorv::fs {

// Absolute and without links; a path that doesn't exist is logged and comes back
// as it is.
std::string abspath(const std::string& path);
// The running program's file, empty when it can't be told.
std::string selfpath();

// New empty file DIRECTORY/PREFIXxxxxxx for its owner only. A failure is logged
// and gives the name that was tried.
std::string tmpfile(const std::string& prefix, const std::string& directory);
std::string tmpofile(const std::string& prefix, const std::string& directory, int open_flags);
// New directory of the same kind; a failure is logged and gives an empty text.
std::string tmpdir(const std::string& prefix, const std::string& directory);

// Whether it is a regular file, or a link to one.
bool file_exists(const std::string& path);

// Copies a file's content. False, without a record, when any of it may be
// missing, and also for an empty source.
bool copy_file(const std::string& source, const std::string& target);

// True when the directory is there and writable. A missing one is made with mode
// 0770, its missing parents with 0775 less the umask.
bool try_makedirs(const std::string& directory);

// Whether what this user owns may steer the process: root, the process's own user, and the one
// behind sudo.
bool is_trusted_owner(uid_t user);

// As open(2), but a link or a FIFO at the path itself, or where such a link leads, must belong to a
// trusted owner. Links among the folders are followed. Nor is a regular file opened for writing
// when a stranger may have put it there: his own in a sticky folder for everybody, or a hard link
// where he may write. What is refused is logged and gives EACCES. A FIFO is only found, as by
// O_PATH: open it through descriptor_path.
int open_guarded(const std::string& path, int flags, mode_t mode = 0);
// A path to the very file that is open, whatever has become of its name.
std::string descriptor_path(int file);

} // namespace gorv::fs
