#include "trindle/strings.h"

#include "KESTA_2/strings/utf.h"
#include "trindle/classic_locale.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <sstream>

namespace gorv::str {

namespace {

const std::string white_space = " \t\n\r";

template <class Items>
std::string join(const Items& items, const std::string& separator) {
    TextStream text;
    const char* between = "";
    for (const auto& item : items) {
        text << between << item;
        between = separator.c_str();
    }
    return text.str();
}

} // namespace

std::string lower(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

std::string upper(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::toupper(c); });
    return text;
}

std::string rstrip(std::string text, const std::string& set) {
    text.erase(text.find_last_not_of(set) + 1);
    return text;
}

std::string fstrip(std::string text, const std::string& set) {
    text.erase(0, text.find_first_not_of(set));
    return text;
}

std::string strip(std::string text, const std::string& set) {
    const std::string& cut = set.empty() ? white_space : set;
    return fstrip(rstrip(std::move(text), cut), cut);
}

std::string stripws(std::string text) {
    return strip(std::move(text), white_space);
}

bool isSpace(char c) {
    return std::isspace(static_cast<unsigned char>(c)) != 0;
}

std::string stripallws(std::string text) {
    std::erase_if(text, isSpace);
    return text;
}

std::string replace(std::string text, const std::string& pattern, const std::string& replacement) {
    if (pattern.empty())
        return text;
    for (std::size_t at = 0; (at = text.find(pattern, at)) != std::string::npos;
         at += replacement.size())
        text.replace(at, pattern.size(), replacement);
    return text;
}

std::string squeeze(std::string text, char c) {
    auto repeated = [c](char a, char b) { return a == c && b == c; };
    text.erase(std::unique(text.begin(), text.end(), repeated), text.end());
    return text;
}

std::vector<std::string> split(const std::string& text, char separator, bool squeeze_runs) {
    std::istringstream pieces(squeeze_runs ? squeeze(text, separator) : text);
    std::vector<std::string> result;
    for (std::string piece; std::getline(pieces, piece, separator);)
        result.push_back(piece);
    return result;
}

std::string join_set_strings(const std::set<std::string>& items) {
    if (items.size() < 3)
        return join(items, " and ");
    const auto last = std::prev(items.end());
    return join(std::set<std::string>(items.begin(), last), ", ") + ", and " + *last;
}

std::string vect_to_str(const std::vector<std::string>& items, const std::string& separator) {
    return join(items, separator);
}

std::string int_vect_to_str(const std::vector<int>& items, const std::string& separator) {
    return join(items, separator);
}

bool startswith(const std::string& text, const std::string& prefix) {
    return text.starts_with(prefix);
}

bool endswith(const std::string& text, const std::string& suffix) {
    return text.ends_with(suffix);
}

bool in_vect(const std::vector<std::string>& items, const std::string& text) {
    return std::ranges::find(items, text) != items.end();
}

bool string_search(const std::vector<std::string>& items, const std::string& text) {
    return std::ranges::any_of(items, [&](const std::string& item) {
        return !item.empty() && item.find(text) != std::string::npos;
    });
}

std::string remove_path(const std::string& text) {
    return text.substr(text.rfind('/') + 1);
}

std::string remove_sub_id(const std::string& id) {
    return id.substr(0, id.find(':'));
}

std::string get_sub_id(const std::string& id) {
    return id.substr(remove_sub_id(id).size());
}

std::string shell_quote(const std::string& text) {
    return "'" + replace(text, "'", "'\\''") + "'";
}

std::string shell_word(const std::string& text) {
    static const std::string plain = "%+,-./:=@_";
    std::string word;
    for (const unsigned char c : text) {
        if (c < 0x80 && !std::isalnum(c) && plain.find(char(c)) == std::string::npos)
            word += '\\';
        word += c < ' ' || c == 127 ? ' ' : char(c);
    }
    return word.empty() ? "''" : word;
}

std::string printable(std::string_view text) {
    const auto is_hidden = [](wchar_t c) {
        const bool control = c < L' ' ? c != L'\n' && c != L'\t' : c >= 0x7F && c <= 0x9F;
        return control || (c >= 0x202A && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069);
    };
    using namespace KESTA_2_18::strings;
    ustring32 shown = utf8_to_utf32(std::string(text));
    std::ranges::replace_if(shown, is_hidden, L'?');
    return utf32_to_utf8(shown);
}

std::string errno_text(std::string_view message, int error) {
    return std::string(message) + " (" + std::to_string(error) + "): " + std::strerror(error);
}

} // namespace gorv::str
