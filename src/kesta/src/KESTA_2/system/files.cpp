#include "KESTA_2/system/files.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include <sys/stat.h>

#include "KESTA_2/system/directory_level.h"
#include "KESTA_2/system/io.h"

namespace KESTA_2_18::system {

using strings::ustring16;
using strings::ustring32;
using strings::ustring8;
using strings::utf16_to_utf8;
using strings::utf32_to_utf8;
using strings::utf8_text;
using strings::utf8_to_utf16;
using strings::utf8_to_utf32;

namespace {

constexpr std::size_t most_beyond_size = std::size_t(64) << 20;

} // namespace

int load_file(const utf8_text& path, std::string& content) {
    std::ifstream file(path, std::ios::binary);
    // Read to the end, whatever size the system tells: that of a pipe or of a file
    // in /proc is 0, and others change meanwhile. Only a device may have no end.
    struct stat status {};
    stat(path.c_str(), &status);
    const std::size_t limit = status.st_size + most_beyond_size;
    std::string bytes;
    char block[65536];
    while (bytes.size() <= limit && (file.read(block, sizeof block) || file.gcount() > 0))
        bytes.append(block, file.gcount());
    if (!file.is_open() || file.bad() || bytes.size() > limit)
        return 1;
    content = std::move(bytes);
    return 0;
}

int store_file(const utf8_text& path, const ustring8& content) {
    std::ofstream file(path, std::ios::binary);
    file.write(content.data(), content.size());
    file.close();
    return file ? 0 : 1;
}

bool create_directory(const utf8_text& path) {
    if (io::is_directory(path))
        return true;
    std::size_t level = 0;
    if (path.starts_with('/') || path.starts_with('.'))
        level = path.find('/') + 1; // 0 without any "/"
    while ((level = path.find('/', level)) != path.npos)
        io::mkdir(path.substr(0, level++));
    io::mkdir(path);
    // Another process may have been faster, so only the outcome counts.
    return io::is_directory(path);
}

bool have_read_access(const utf8_text& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && (status.st_mode & S_IRUSR);
}

std::vector<ustring8> list_directory(const ustring8& path) {
    std::vector<ustring8> entries;
    std::error_code error;
    std::filesystem::directory_iterator entry(path.c_str(), error), end;
    for (; !error && entry != end; entry.increment(error))
        entries.push_back(path + "/" + entry->path().filename().string());
    return entries;
}

namespace {

void collect_files(const ustring8& directory, std::vector<ustring8>& files,
                   const directory_level* above) {
    const directory_level level(directory, above);
    if (level.repeats())
        return;
    std::vector<ustring8> subdirectories;
    for (const ustring8& entry : list_directory(directory)) {
        if (!have_read_access(entry))
            continue;
        if (io::is_file(entry))
            files.push_back(entry);
        else if (io::is_directory(entry))
            subdirectories.push_back(entry);
    }
    for (const ustring8& subdirectory : subdirectories)
        collect_files(subdirectory, files, &level);
}

// Adds UTF-8 paths to a list of wide ones.
template <class Wide>
void append(std::vector<Wide>& wide, const std::vector<ustring8>& paths,
            Wide (*widen)(const ustring8&)) {
    std::transform(paths.begin(), paths.end(), std::back_inserter(wide), widen);
}

} // namespace

void get_directory_files(const ustring8& directory, std::vector<ustring8>& files) {
    collect_files(directory, files, nullptr);
}

std::vector<ustring16> list_directory(const ustring16& path) {
    std::vector<ustring16> entries;
    append(entries, list_directory(utf16_to_utf8(path)), utf8_to_utf16);
    return entries;
}

std::vector<ustring32> list_directory(const ustring32& path) {
    std::vector<ustring32> entries;
    append(entries, list_directory(utf32_to_utf8(path)), utf8_to_utf32);
    return entries;
}

void get_directory_files(const ustring16& directory, std::vector<ustring16>& files) {
    std::vector<ustring8> found;
    get_directory_files(utf16_to_utf8(directory), found);
    append(files, found, utf8_to_utf16);
}

void get_directory_files(const ustring32& directory, std::vector<ustring32>& files) {
    std::vector<ustring8> found;
    get_directory_files(utf32_to_utf8(directory), found);
    append(files, found, utf8_to_utf32);
}

} // namespace KESTA_2_18::system
