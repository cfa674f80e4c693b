// The files of a run in the directory that its nodes share. Root of any node can put something else
// in the place of each: a link to a file of ours, a FIFO that nobody writes to, a device that never
// ends.
#pragma once

#include <optional>
#include <string>

namespace gorv::shared_file {

// Makes a new file for its owner only, in place of what has that name. False, with errno, when
// it isn't complete.
bool write(const std::string& path, const std::string& text);

// The content, but none, with errno, of what is no plain file, or larger than a run makes any.
std::optional<std::string> read(const std::string& path);

} // namespace gorv::shared_file
