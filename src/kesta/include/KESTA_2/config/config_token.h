// The tokens that every configuration text is cut into, be it a file, a command
// line or an environment variable.
//
// No program here uses it.

#pragma once

#include <cstdint>
#include <string>

#include "KESTA_2/strings/ustring8.h"

namespace KESTA_2_18::config {

struct config_token {
    enum tok_types : std::int32_t {
        T_VAR = 0, // letters
        T_NUM,     // digits
        T_NEWLINE, // "\n" or "\r\n"
        T_TABCHAR,
        T_UNKNOWN, // "\r" alone
        T_END,
        T_SPACE, // blanks
        T_EQ,
        T_EQEQ,
        T_GT,
        T_GTEQ,
        T_LT,
        T_LTEQ,
        T_COLON,
        T_COLONEQ,
        T_POUND,
        T_FSFS, // "//"
        T_DOT,
        T_SBRACKET,
        T_EBRACKET,
        T_PLUS,
        T_MINUS,
        T_PLUSEQ,
        T_MINUSEQ,
        T_TIMESFS, // "*/"
        T_TIMES = 26,
        T_DIV,
        T_TIMESEQ,
        T_DIVEQ,
        T_STRING, // in double quotes
        T_NON_ALPHA_NUM,
    };

    // The characters; a string without its quotes. T_SPACE and T_END leave the text of
    // the token before them here.
    strings::ustring8 text;
    // Byte positions: just past the token, and its first.
    std::uint32_t end = 0;
    std::uint32_t start = 0;
    tok_types type = T_END;

    // The type for a log, with the text where it varies: "T_VAR :[name]".
    std::string CvtTokStr() const;
};

// Reads the token at `position` and moves on past it. Every text is a row of tokens:
// there are no errors.
config_token::tok_types get_token(const strings::ustring8& text, std::uint32_t& position,
                                  config_token& token);

bool isConfigWhite(char c); // blank, tab, "\n", "\r"
bool isConfigSpace(char c); // blank
bool isConfigAlpha(char c);
bool isConfigDigit(char c);
bool isConfigDelim(char c);
bool isConfigDotSlash(char c); // what separates the steps of a key

} // namespace KESTA_2_18::config
