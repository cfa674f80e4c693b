// Questions to the file system about one path, and single steps on it.

#pragma once

#include "KESTA_2/strings/utf8_text.h"

namespace KESTA_2_18::system::io {

using path_text = strings::utf8_text;

// Links are followed; a path that can't be looked at gives false.
bool is_directory(const path_text& path);
bool is_file(const path_text& path); // a regular file
bool exists(const path_text& path);

// These tell nobody whether they worked.
void move(const path_text& new_path, const path_text& old_path);
void remove_file(const path_text& path); // or an empty directory
void remove_dir(const path_text& path);
void mkdir(const path_text& path); // one level; see create_directory

} // namespace KESTA_2_18::system::io
