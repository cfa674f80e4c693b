#include "trindle/wrap.h"

#include "trindle/strings.h"

#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>

namespace gorv::str {

namespace {

std::string wrap_line(const std::string& line, std::size_t width, const std::string& indent) {
    // An indent that fills the width leaves one word a line.
    const std::size_t room = width - std::min(width, indent.size());
    std::string result;
    std::size_t start = 0;
    for (std::size_t limit = width; limit < line.size();) {
        std::size_t cut = line.rfind(' ', limit);
        if (cut == std::string::npos || cut <= start)
            cut = line.find(' ', limit);
        if (cut == std::string::npos)
            break;
        result += line.substr(start, cut - start) + "\n" + indent;
        start = cut + 1;
        limit = start + room;
    }
    return result + line.substr(start);
}

} // namespace

int terminal_width() {
    winsize size{};
    if (ioctl(STDIN_FILENO, TIOCGWINSZ, &size) == 0 && size.ws_col >= 30 && size.ws_col < 500)
        return size.ws_col;
    return 80;
}

std::string word_wrap(const std::string& text, int width, const std::string& indent) {
    if (width < 1)
        width = terminal_width();
    std::vector<std::string> lines = split(text, '\n');
    for (std::string& line : lines)
        line = wrap_line(line, width, indent);
    return vect_to_str(lines, "\n") + (text.ends_with('\n') ? "\n" : "");
}

std::string column_wrap(const std::string& text, int width, const std::string& indent,
                        char separator, bool blank_separator) {
    std::vector<std::string> lines = split(text, '\n');
    std::size_t column = 0;
    for (const std::string& line : lines)
        if (const std::size_t at = line.find(separator); at != std::string::npos)
            column = std::max(column, at);
    if (static_cast<long>(column) > width)
        return word_wrap(text, width, indent);

    for (std::string& line : lines) {
        const std::size_t at = line.find(separator);
        if (at == std::string::npos)
            continue;
        if (blank_separator)
            line[at] = ' ';
        line.insert(at + 1, column - at, ' ');
    }
    return word_wrap(vect_to_str(lines, "\n") + (text.ends_with('\n') ? "\n" : ""), width,
                     std::string(column + 2, ' '));
}

std::string space_wrap(const std::string& text, int width, const std::string& indent) {
    std::vector<std::string> lines = split(text, '\n');
    for (std::size_t from = 0;;) {
        std::size_t column = 0;
        for (const std::string& line : lines)
            if (const std::size_t at = line.find(' ', from); at != std::string::npos)
                column = std::max(column, at);
        if (column == 0)
            break;
        for (std::string& line : lines)
            if (const std::size_t at = line.find(' ', from); at != std::string::npos)
                line.insert(at, column - at, ' ');
        from = column + 1;
    }
    return word_wrap(vect_to_str(lines, "\n"), width, indent);
}

std::vector<std::string> AlignRight(const std::vector<std::string>& items,
                                    const std::string& prefix) {
    std::size_t width = 0;
    for (const std::string& item : items)
        width = std::max(width, item.size());
    std::vector<std::string> result;
    for (const std::string& item : items)
        result.push_back(prefix + std::string(width - item.size(), ' ') + item);
    return result;
}

std::string clean_previous_formatting(const std::string& text) {
    return squeeze(replace(text, "\n", " "), ' ');
}

} // namespace gorv::str
