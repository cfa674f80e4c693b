#include "postprocessor/print.h"

#include "postprocessor/utility_functions.h"
#include "trindle/output_log.h"

#include <algorithm>

namespace gorv::postprocessor {

// Texts may quote what a node printed. Control characters in it could make a terminal hide
// or change what else stands there.
void write(std::string text) {
    std::ranges::replace_if(
        text, [](unsigned char c) { return (c < ' ' && c != '\n' && c != '\t') || c == 127; }, '?');
    log::OutputLog() << text;
}

void newline() {
    write("\n");
}

void rule(int width) {
    write(std::string(width, '-') + "\n");
}

std::string item_number(std::size_t number, std::size_t count) {
    const int blanks =
        UtilityFunctions::GetDigits(int(count)) - UtilityFunctions::GetDigits(int(number));
    return std::to_string(number) + ". " + std::string(blanks, ' ');
}

} // namespace gorv::postprocessor
