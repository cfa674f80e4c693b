// Whole files between disk and memory, and the files of a directory.

#pragma once

#include <string>
#include <vector>

#include "KESTA_2/strings/utf8_text.h"

namespace KESTA_2_18::system {

// Both return 0, or 1 if it didn't work. A file that can't be read leaves
// `content` as it was; so does one that goes on for 64 MiB behind the size that the
// system tells, as /dev/zero.
int load_file(const strings::utf8_text& path, std::string& content);
int store_file(const strings::utf8_text& path, const strings::ustring8& content);

// Makes the directory and the levels above it, and returns whether it is there.
// In a path that begins with "/" or ".", the first level must exist already.
bool create_directory(const strings::utf8_text& path);

// Whether the path's owner may read it, whoever asks.
bool have_read_access(const strings::utf8_text& path);

// All entries, as the path, "/" and their name, in the order of the system. Empty
// if the directory can't be read.
std::vector<strings::ustring8> list_directory(const strings::ustring8& path);
std::vector<strings::ustring16> list_directory(const strings::ustring16& path);
std::vector<strings::ustring32> list_directory(const strings::ustring32& path);

// Adds every readable file in the directory, then those below it, one readable
// subdirectory after the other. Each link is followed once, but never round in a circle.
void get_directory_files(const strings::ustring8& directory, std::vector<strings::ustring8>& files);
void get_directory_files(const strings::ustring16& directory,
                         std::vector<strings::ustring16>& files);
void get_directory_files(const strings::ustring32& directory,
                         std::vector<strings::ustring32>& files);

} // namespace KESTA_2_18::system
