#include "postprocessor/print.h"

#include "postprocessor/utility_functions.h"
#include "trindle/output_log.h"
#include "trindle/strings.h"

#include <algorithm>

namespace gorv::postprocessor {

namespace {

constexpr char unbreakable_blank = '\x1F';

} // namespace

// Texts may quote what a node printed.
void write(std::string text) {
    std::ranges::replace(text, unbreakable_blank, ' ');
    log::OutputLog() << str::printable(text);
}

std::string with_whole_commands(std::string text) {
    bool quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i)
        if (text[i] == '"')
            quoted = !quoted;
        else if (text[i] == '\\' && i + 1 < text.size() && text[i + 1] != ' ')
            ++i; // a quotation mark of the node's isn't the end
        else if (text[i] == ' ' && quoted)
            text[i] = unbreakable_blank;
    return text;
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
