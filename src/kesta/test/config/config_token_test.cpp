#include "KESTA_2/config/config_token.h"

#include <gmock/gmock.h>

using namespace KESTA_2_18::config;
using KESTA_2_18::strings::ustring8;

namespace {

std::string tokens(const ustring8& text) {
    std::string names;
    std::uint32_t position = 0;
    for (config_token token; get_token(text, position, token) != config_token::T_END;)
        names += token.CvtTokStr() + " ";
    return names;
}

TEST(config_token, texts_are_cut_by_kind) {
    const std::pair<const char*, const char*> cases[] = {
        {"a==b", "T_VAR :[a] T_EQEQ T_VAR :[b] "},
        {"x11:=1", "T_VAR :[x] T_NUM T_COLONEQ T_NUM "},
        {"a_b", "T_VAR :[a] T_NON_ALPHA_NUM:[_] T_VAR :[b] "},
        {"a  \tb", "T_VAR :[a] T_SPACE T_TABCHAR T_VAR :[b] "},
        {"\r\n\r\n\ra", "T_NEWLINE T_NEWLINE T_UNKNOWN:[\r] T_VAR :[a] "},
        {"*/+=-/=//", "unknown type T_PLUSEQ T_MINUS T_DIVEQ T_FSFS "},
        {R"("a\"b"c)", R"(T_STRING:[a\"b] T_VAR :[c] )"},
        {R"("open)", "T_STRING:[open] "},
        {R"("\)", R"(T_STRING:[\] )"},
        {"\xc3\xa9", "T_NON_ALPHA_NUM:[\xc3] T_NON_ALPHA_NUM:[\xa9] "},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(tokens(text), expected) << text;
}

TEST(config_token, blanks_leave_the_text_of_the_token_before) {
    config_token token;
    std::uint32_t position = 0;
    get_token("ab   c", position, token);
    EXPECT_EQ(get_token("ab   c", position, token), config_token::T_SPACE);
    EXPECT_EQ(token.text, "ab");
    EXPECT_EQ(token.start, 2u);
    EXPECT_EQ(token.end, 5u);
}

} // namespace
