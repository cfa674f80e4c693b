#include "KESTA_2/system/io.h"

#include <cstdio>

#include <sys/stat.h>
#include <unistd.h>

namespace KESTA_2_18::system::io {

namespace {

// The file-type field of the path's mode, or 0.
mode_t file_type(const strings::ustring8& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 ? status.st_mode & S_IFMT : 0;
}

} // namespace

bool is_directory(const path_text& path) {
    return file_type(path) == S_IFDIR;
}

bool is_file(const path_text& path) {
    return file_type(path) == S_IFREG;
}

bool exists(const path_text& path) {
    struct stat status; // there are files without a type, as an event's in /proc/self/fd
    return stat(path.c_str(), &status) == 0;
}

void move(const path_text& new_path, const path_text& old_path) {
    (void)std::rename(old_path.c_str(), new_path.c_str());
}

void remove_file(const path_text& path) {
    (void)std::remove(path.c_str());
}

void remove_dir(const path_text& path) {
    (void)::rmdir(path.c_str());
}

void mkdir(const path_text& path) {
    (void)::mkdir(path.c_str(), 0775);
}

} // namespace KESTA_2_18::system::io
