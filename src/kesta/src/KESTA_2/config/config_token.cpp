#include "KESTA_2/config/config_token.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <string_view>

namespace KESTA_2_18::config {

namespace {

using enum config_token::tok_types;

struct symbol {
    std::string_view text;
    config_token::tok_types type;
};

// Longer ones first: the first that fits is taken.
constexpr std::array symbols{
    symbol{"==", T_EQEQ},    symbol{">=", T_GTEQ},      symbol{"<=", T_LTEQ},
    symbol{":=", T_COLONEQ}, symbol{"+=", T_PLUSEQ},    symbol{"-=", T_MINUSEQ},
    symbol{"*=", T_TIMESEQ}, symbol{"/=", T_DIVEQ},     symbol{"*/", T_TIMESFS},
    symbol{"//", T_FSFS},    symbol{"\r\n", T_NEWLINE}, symbol{"=", T_EQ},
    symbol{">", T_GT},       symbol{"<", T_LT},         symbol{":", T_COLON},
    symbol{"#", T_POUND},    symbol{".", T_DOT},        symbol{"[", T_SBRACKET},
    symbol{"]", T_EBRACKET}, symbol{"+", T_PLUS},       symbol{"-", T_MINUS},
    symbol{"*", T_TIMES},    symbol{"/", T_DIV},        symbol{"\n", T_NEWLINE},
    symbol{"\t", T_TABCHAR}, symbol{"\r", T_UNKNOWN},
};

// Indexed by type.
constexpr std::array<std::string_view, 32> type_names{
    "T_VAR :[",
    "T_NUM",
    "T_NEWLINE",
    "T_TABCHAR",
    "T_UNKNOWN:[",
    "T_END",
    "T_SPACE",
    "T_EQ",
    "T_EQEQ",
    "T_GT",
    "T_GTEQ",
    "T_LT",
    "T_LTEQ",
    "T_COLON",
    "T_COLONEQ",
    "T_POUND",
    "T_FSFS",
    "T_DOT",
    "T_SBRACKET",
    "T_EBRACKET",
    "T_PLUS",
    "T_MINUS",
    "T_PLUSEQ",
    "T_MINUSEQ",
    "",
    "",
    "T_TIMES",
    "T_DIV",
    "T_TIMESEQ",
    "T_DIVEQ",
    "T_STRING:[",
    "T_NON_ALPHA_NUM:[",
};

// The end of the string that begins after `start`: its closing quote, or the end of
// the text. A backslash guards the byte after it.
std::size_t closing_quote(std::string_view text, std::size_t start) {
    std::size_t at = start;
    while (at < text.size() && text[at] != '"')
        at += text[at] == '\\' ? 2 : 1;
    return std::min(at, text.size());
}

} // namespace

std::string config_token::CvtTokStr() const {
    const auto index = static_cast<std::size_t>(type);
    if (index >= type_names.size() || type_names[index].empty())
        return "unknown type";
    const std::string name(type_names[index]);
    return name.ends_with('[') ? name + text + "]" : name;
}

config_token::tok_types get_token(const strings::ustring8& text, std::uint32_t& position,
                                  config_token& token) {
    if (position >= text.size())
        return token.type = T_END;

    const std::string_view rest = std::string_view(text).substr(position);
    const auto run = [rest](auto belongs) -> std::size_t {
        return std::find_if_not(rest.begin(), rest.end(), belongs) - rest.begin();
    };
    const auto take = [&](config_token::tok_types type, std::size_t length) {
        token.start = position;
        position += length;
        token.end = position;
        return token.type = type;
    };

    if (const std::size_t blanks = run(isConfigSpace))
        return take(T_SPACE, blanks);

    if (rest.front() == '"') {
        const std::size_t end = closing_quote(rest, 1);
        token.text = std::string(rest.substr(1, end - 1));
        return take(T_STRING, std::min(end + 1, rest.size()));
    }

    const auto known = std::find_if(symbols.begin(), symbols.end(),
                                    [rest](const symbol& s) { return rest.starts_with(s.text); });
    if (known != symbols.end()) {
        token.text = std::string(known->type == T_NEWLINE ? "\n" : known->text);
        return take(known->type, known->text.size());
    }

    const std::size_t digits = run(isConfigDigit);
    const std::size_t letters = run(isConfigAlpha);
    const std::size_t length = std::max({digits, letters, std::size_t{1}});
    token.text = std::string(rest.substr(0, length));
    return take(digits ? T_NUM : letters ? T_VAR : T_NON_ALPHA_NUM, length);
}

bool isConfigWhite(char c) {
    return c == ' ' || c == '\t' || c == '\n' || c == '\r';
}
bool isConfigSpace(char c) {
    return c == ' ';
}
bool isConfigAlpha(char c) {
    return std::isalpha(static_cast<unsigned char>(c));
}
bool isConfigDigit(char c) {
    return std::isdigit(static_cast<unsigned char>(c));
}
bool isConfigDelim(char c) {
    return c == '\r' || c == '\0' ||
           std::string_view(" +-*^/%=;(),<>~&|{}\n\t[]?$").find(c) != std::string_view::npos;
}
bool isConfigDotSlash(char c) {
    return c == '.' || c == '\\' || c == '/';
}

} // namespace KESTA_2_18::config
