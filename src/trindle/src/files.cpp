#include "trindle/files.h"

#include "trindle/log.h"
#include "trindle/strings.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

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
        if (mkdir(part.c_str(), last ? 0770 : 0777) == 0) {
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

} // namespace gorv::fs
