// What report printers write with. Each call is one piece for the output streams, where a
// "?" stands for each control character.
#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace gorv::postprocessor {

void write(std::string text);
// For each character whether it belongs to a "command". That ends with the next quotation mark,
// unless this follows a blank, as one that begins a command does.
std::vector<bool> find_commands(const std::string& text);
// The text with each command kept on one line, so that it can be copied.
std::string with_whole_commands(std::string text);

void newline();
// A line of hyphens.
void rule(int width);

// "7.  " for an item of a list of ten to 99, so that the items' texts are aligned.
std::string item_number(std::size_t number, std::size_t count);

} // namespace gorv::postprocessor
