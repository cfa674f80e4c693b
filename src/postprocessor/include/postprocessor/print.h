// What report printers write with. Each call is one piece for the output streams, where a
// "?" stands for each control character.
#pragma once

#include <cstddef>
#include <string>

namespace gorv::postprocessor {

void write(std::string text);
// The text with its "quoted commands" each kept on one line, so that they can be copied.
std::string with_whole_commands(std::string text);

void newline();
// A line of hyphens.
void rule(int width);

// "7.  " for an item of a list of ten to 99, so that the items' texts are aligned.
std::string item_number(std::size_t number, std::size_t count);

} // namespace gorv::postprocessor
