#include "common/text.h"

#include "wessel/clips.h"

#include <stdexcept>

namespace gorv::analyzer {

namespace {

constexpr std::string_view blanks = " \t\r\n";

} // namespace

std::vector<std::string_view> lines(std::string_view text) {
    std::vector<std::string_view> lines;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        lines.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return lines;
}

std::vector<std::string_view> words(std::string_view line) {
    std::vector<std::string_view> words;
    for (line = trimmed(line); !line.empty(); line = trimmed(line)) {
        const std::size_t end = std::min(line.find_first_of(blanks), line.size());
        words.push_back(line.substr(0, end));
        line.remove_prefix(end);
    }
    return words;
}

std::string_view trimmed(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}

std::optional<std::string_view> after(std::string_view text, std::string_view label) {
    const std::size_t found = text.find(label);
    if (found == text.npos)
        return std::nullopt;
    text.remove_prefix(found + label.size());
    return text.substr(0, text.find('\n'));
}

std::optional<std::string> word_after(std::string_view text, std::string_view label) {
    const auto found = words(after(text, label).value_or(""));
    return found.empty() ? std::nullopt : std::optional(std::string(found.front()));
}

std::optional<Assignment> assignment(std::string_view line) {
    const std::size_t equals = line.find('=');
    if (equals == line.npos || equals + 1 == line.size())
        return std::nullopt;
    std::string_view name = line.substr(0, equals), value = line.substr(equals + 1);
    value.remove_prefix(std::min(value.find_first_not_of(' '), value.size()));
    return Assignment{name.substr(0, name.find_last_not_of(' ') + 1), value};
}

Pattern::Pattern(const std::string& expression, Case letters)
    : compiled_(new regex_t, [](regex_t* compiled) {
          regfree(compiled);
          delete compiled;
      }) {
    const int flags = REG_EXTENDED | (letters == ANY_CASE ? REG_ICASE : 0);
    if (regcomp(compiled_.get(), expression.c_str(), flags) != 0) {
        delete compiled_.release(); // there is nothing in it to free
        throw std::invalid_argument("no regular expression: " + expression);
    }
}

std::vector<std::string> match(std::string_view line, const Pattern& pattern) {
    constexpr std::size_t longest = 1000;
    if (line.size() > longest)
        return {};
    std::vector<regmatch_t> groups(pattern.compiled_->re_nsub + 1);
    groups[0] = {0, static_cast<regoff_t>(line.size())}; // which part of the text is searched
    if (regexec(pattern.compiled_.get(), line.data(), groups.size(), groups.data(), REG_STARTEND))
        return {};
    std::vector<std::string> texts;
    for (const auto& [begin, end] : groups) // both are -1 for a group that took no part
        texts.emplace_back(begin < 0 ? "" : line.substr(begin, end - begin));
    return texts;
}

std::vector<std::string> match_line(std::string_view text, std::string_view word,
                                    const Pattern& pattern) {
    std::size_t found = text.find(word);
    while (found != text.npos) {
        const std::size_t begin = text.rfind('\n', found) + 1;
        const std::size_t end = std::min(text.find('\n', found), text.size());
        if (auto groups = match(text.substr(begin, end - begin), pattern); !groups.empty())
            return groups;
        found = text.find(word, end);
    }
    return {};
}

std::string quoted(std::string_view text) {
    return '"' + escape_slot_value(std::string(text)) + '"';
}

} // namespace gorv::analyzer
