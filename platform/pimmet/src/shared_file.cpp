#include "pimmet/shared_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>

namespace gorv::shared_file {

bool write(const std::string& path, const std::string& text) {
    if (unlink(path.c_str()) != 0 && errno != ENOENT)
        return false;
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0600);
    std::FILE* stream = file < 0 ? nullptr : fdopen(file, "w");
    if (!stream)
        return false;
    const bool written = std::fwrite(text.data(), 1, text.size(), stream) == text.size();
    return std::fclose(stream) == 0 && written;
}

std::optional<std::string> read(const std::string& path) {
    constexpr off_t largest = 64 << 20;
    // Doesn't wait for somebody at the other end of a FIFO.
    const int file = open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_NOCTTY | O_CLOEXEC);
    std::FILE* stream = file < 0 ? nullptr : fdopen(file, "r");
    if (!stream)
        return {};
    std::optional<std::string> text;
    struct stat status {};
    if (fstat(file, &status) == 0 && S_ISREG(status.st_mode) && status.st_size <= largest) {
        text.emplace(static_cast<std::size_t>(status.st_size), '\0');
        text->resize(std::fread(text->data(), 1, text->size(), stream)); // it may have shrunk
    }
    std::fclose(stream);
    if (!text)
        errno = EINVAL;
    return text;
}

} // namespace gorv::shared_file
