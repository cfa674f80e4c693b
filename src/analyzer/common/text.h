// Reading what programs print. Nothing here is surprised by broken output, or by a line
// of a million characters.
#pragma once

#include <algorithm>
#include <charconv>
#include <cmath>
#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

#include <regex.h>

namespace gorv::analyzer {

// The lines of a text, as parts of it; a newline at the end adds none.
std::vector<std::string_view> lines(std::string_view text);
template <std::same_as<std::string> T>
std::vector<std::string_view> lines(T&&) = delete; // they would outlive the text

// What stands between blanks and tabs.
std::vector<std::string_view> words(std::string_view line);
template <std::same_as<std::string> T>
std::vector<std::string_view> words(T&&) = delete;

// Without the blanks, tabs and line ends around it.
std::string_view trimmed(std::string_view text);

inline bool contains(std::string_view text, std::string_view part) {
    return text.find(part) != text.npos;
}

// The rest of the line behind the first place where the label stands.
std::optional<std::string_view> after(std::string_view text, std::string_view label);

// The first word there.
std::optional<std::string> word_after(std::string_view text, std::string_view label);

// A line "name = value", split at its first "=", without the blanks beside that.
struct Assignment {
    std::string_view name, value;
};
// Nothing when the line has no "=", or ends with it.
std::optional<Assignment> assignment(std::string_view line);

// An extended regular expression of POSIX, in which \s, \S and \w are known too. It is the C
// library's, not std::regex, as that tries all ways to divide a line among the pattern's parts:
// some lines would take it minutes.
class Pattern {
public:
    enum Case { EXACT, ANY_CASE };
    explicit Pattern(const std::string& expression, Case letters = EXACT);

private:
    friend std::vector<std::string> match(std::string_view line, const Pattern& pattern);
    std::unique_ptr<regex_t, void (*)(regex_t*)> compiled_;
};

// Searches a line: the whole match, then the groups; empty without a match. Lines beyond
// 1000 characters never match, which bounds the time for each.
std::vector<std::string> match(std::string_view line, const Pattern& pattern);

// The same for the first line that matches. Only lines that hold the word are tried, so
// choose one that few lines have.
std::vector<std::string> match_line(std::string_view text, std::string_view word,
                                    const Pattern& pattern);

// The number at the beginning, behind white space and a sign; what follows it doesn't
// matter. Nothing when there is none ("nan" and "inf" are none) or the type can't hold it.
template <class Number>
std::optional<Number> number(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\n\r\f\v"), text.size()));
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    Number value;
    if (std::from_chars(text.data(), text.data() + text.size(), value).ec != std::errc())
        return std::nullopt;
    if constexpr (std::floating_point<Number>)
        if (!std::isfinite(value))
            return std::nullopt;
    return value;
}

// Between double quotes, as free text must stand in a fact.
std::string quoted(std::string_view text);

} // namespace gorv::analyzer

namespace gorv::containers {

template <class Container, class Value>
bool in(const Container& container, const Value& value) {
    return std::find(std::begin(container), std::end(container), value) != std::end(container);
}

} // namespace gorv::containers
