#include "postprocessor/print.h"

#include "trindle/output_log.h"

namespace gorv::postprocessor {

void write(const std::string& text) {
    log::OutputLog() << text;
}

void newline() {
    write("\n");
}

void rule(int width) {
    write(std::string(width, '-') + "\n");
}

std::string item_number(std::size_t number, std::size_t count) {
    const std::string text = std::to_string(number);
    return text + ". " + std::string(std::to_string(count).size() - text.size(), ' ');
}

} // namespace gorv::postprocessor
