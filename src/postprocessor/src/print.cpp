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

std::vector<bool> find_commands(const std::string& text) {
    std::vector<bool> found(text.size());
    std::size_t begin = text.npos;
    bool follows_blank = true;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '"') {
            const bool ends = begin != text.npos && !follows_blank;
            if (ends)
                std::fill(found.begin() + begin, found.begin() + i, true);
            begin = ends ? text.npos : i;
        }
        follows_blank = text[i] == ' ';
        if (text[i] == '\\')
            ++i; // a quotation mark of the node's isn't the end
    }
    return found;
}

std::string with_whole_commands(std::string text) {
    const std::vector<bool> in_command = find_commands(text);
    for (std::size_t i = 0; i < text.size(); ++i)
        if (text[i] == ' ' && in_command[i])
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
