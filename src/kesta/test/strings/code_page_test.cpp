#include "KESTA_2/strings/code_page.h"

#include <clocale>

#include <gmock/gmock.h>

#include "KESTA_2/generic/exceptions.h"
#include "KESTA_2/strings/utilities.h"

using namespace KESTA_2_18;
using strings::code_page;

TEST(CodePage, ConvertsBothWays) {
    const struct {
        int number;
        std::string text;
        std::string utf8;
    } cases[] = {
        {1252, "\x80", "\xE2\x82\xAC"},
        {28591, "caf\xE9", "caf\xC3\xA9"},
        {932, "\x82\xA0", "\xE3\x81\x82"},
        {1255, "\xE0\xE1", "\xD7\x90\xD7\x91"}, // this one and the next hold back a character
        {1258, "abc", "abc"},
        {125100, "", ""},
        {1251, std::string(5000, '\xE0'),
         [] {
             std::string text;
             for (int i = 0; i < 5000; ++i)
                 text += "\xD0\xB0";
             return text;
         }()},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(code_page(c.number).as_utf8(c.text), c.utf8) << c.number;
        EXPECT_EQ(code_page(c.number).encode(strings::ustring8(c.utf8)), c.text) << c.number;
    }
    EXPECT_EQ(code_page(1252).as_utf16("\x80"), strings::ustring16{0x20AC});
    EXPECT_EQ(code_page(1252).encode(strings::ustring32{0x20AC}), "\x80");
}

TEST(CodePage, MarksEachByteThatItCannotConvert) {
    EXPECT_EQ(code_page(28591).encode(strings::ustring8("a\xE2\x82\xAC"
                                                        "b")),
              "a???b");
    EXPECT_EQ(code_page(28591).encode(strings::ustring8("a\xE2\x82")), "a?");
    EXPECT_EQ(code_page(936).as_utf8("a\xB0"), "a?");
    EXPECT_THAT(code_page(949).as_utf8("a\xA2\xE8"), testing::MatchesRegex("a[?]{1,2}"));
    EXPECT_EQ(code_page(1255).as_utf8("\xE0\xFF"
                                      "a"),
              "\xD7\x90?a");
}

TEST(CodePage, EveryEncodingTypeIsKnownToTheSystem) {
    for (int number : {1,     2,     3,     4,     932,   936,   949,   950,   1250,  1251,
                       1252,  1253,  1254,  1255,  1256,  1257,  1258,  20866, 21866, 28591,
                       28592, 28593, 28594, 28595, 28596, 28597, 28598, 28599, 28605, 125100})
        EXPECT_EQ(code_page(number).as_utf8("a1"), "a1") << number;
    EXPECT_EQ(code_page::to_system_type(code_page::enc_cp932), "WINDOWS-31J");
    EXPECT_EQ(code_page::to_system_type(code_page::enc_cp28599), "ISO-8859-9");
}

TEST(CodePage, RefusesANumberWithoutEncoding) {
    for (int number : {0, -1, 1259, 28600, 28604}) {
        try {
            code_page(number).as_utf8("");
            FAIL() << number;
        } catch (const exceptions::invalid_argument_value& error) {
            EXPECT_STREQ(error.get_message(), "Not valid code_page type");
            EXPECT_STREQ(error.m_state.m_function, "to_system_type");
            EXPECT_STREQ(error.m_state.m_file, "src/kesta/src/KESTA_2/strings/code_page.cpp");
        }
    }
}

TEST(CodePage, ComparesWithNilAndNumbers) {
    code_page page;
    EXPECT_TRUE(page == types::nil);
    EXPECT_TRUE(code_page(-5) == types::nil);
    page = code_page::enc_cp28591;
    EXPECT_TRUE(page != types::nil);
    EXPECT_TRUE(page == code_page::enc_cp28591);
    EXPECT_TRUE(page.assign(types::nil) == types::nil);
}

TEST(CodePage, AnsiFollowsTheLocale) {
    EXPECT_EQ(strings::gh2::to_ansi("\xC3\xA9"), "??");
    ASSERT_TRUE(std::setlocale(LC_CTYPE, "C.UTF-8"));
    EXPECT_EQ(strings::gh2::to_ansi("\xC3\xA9"), "\xC3\xA9");
    EXPECT_EQ(strings::gh2::from_ansi("\xC3\xA9"), "\xC3\xA9");
    std::setlocale(LC_CTYPE, "C");
}
