#include "postprocessor/print.h"

#include "postprocessor/utility_functions.h"
#include "trindle/output_log.h"
#include "trindle/strings.h"

namespace gorv::postprocessor {

// Texts may quote what a node printed.
void write(std::string text) {
    log::OutputLog() << str::printable(text);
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
