#include "KESTA_2/strings/utf.h"

#include <stdexcept>
#include <type_traits>

#include <gtest/gtest.h>

using namespace KESTA_2_18::strings;

namespace {

const ustring8 mixed8 = "A\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80"; // one to four bytes
const ustring16 mixed16{0x41, 0xE9, 0x20AC, 0xD83D, 0xDE00};
const ustring32 mixed32{0x41, 0xE9, 0x20AC, 0x1F600};
const ustring16 bad16{'-', '1'};

} // namespace

TEST(Ustring8, AddsUpWithEveryKindOfText) {
    const ustring8 b = "b";
    const std::string a = "a";
    static_assert(std::is_same_v<decltype(b + "c"), ustring8>);
    EXPECT_EQ("a" + b + "c", "abc");
    EXPECT_EQ(a + b + a, "aba");
    EXPECT_EQ(std::string("a") + b, "ab");
    EXPECT_NE(ustring8("ab"), ustring8("ab\0", 3));
    EXPECT_THROW(static_cast<const char*>(nullptr) + b, std::logic_error);
}

TEST(Utf, ConvertsEveryLengthBetweenAllWidths) {
    EXPECT_EQ(utf8_to_utf16(mixed8), mixed16);
    EXPECT_EQ(utf8_to_utf32(mixed8), mixed32);
    EXPECT_EQ(utf16_to_utf8(mixed16), mixed8);
    EXPECT_EQ(utf16_to_utf32(mixed16), mixed32);
    EXPECT_EQ(utf32_to_utf8(mixed32), mixed8);
    EXPECT_EQ(utf32_to_utf16(mixed32), mixed16);
    EXPECT_EQ(utf32_to_utf16({0xFFFF, 0x10000, 0x10FFFF}),
              (ustring16{0xFFFF, 0xD800, 0xDC00, 0xDBFF, 0xDFFF}));
}

TEST(Utf, TellsBadUtf8) {
    const struct {
        ustring8 text;
        ustring16 as_utf16;
        ustring32 as_utf32;
    } cases[] = {
        {"A\x80"
         "B",
         bad16, L"A?B"},
        {"\xC3", bad16, L"?"},
        {"\xE2\x82", bad16, L"??"},
        {"\xE2(\xA1", bad16, L"?(?"},
        {"\xF8", bad16, L"?"},
        {"\xF4\x90\x80\x80", bad16, {0x110000}},
        {"\xF0\x80\x81\x81", bad16, L"A"},
        {"\xC0\x80", {0}, {0}},
        {"\xED\xA0\x80", {0xD800}, {0xD800}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(utf8_to_utf16(c.text), c.as_utf16);
        EXPECT_EQ(utf8_to_utf32(c.text), c.as_utf32);
    }
}

TEST(Utf, TellsBadSurrogatesAndValues) {
    for (const ustring16& text : {ustring16{0xDC00}, {'A', 0xD800}, {0xD800, 'A'}}) {
        EXPECT_EQ(utf16_to_utf8(text), "-1");
        EXPECT_EQ(utf16_to_utf32(text), L"-1");
    }
    EXPECT_EQ(utf32_to_utf8({'A', 0xD800}), "-1");
    EXPECT_EQ(utf32_to_utf8({'A', 0x110000, 'B', wchar_t(-1)}), "AB");
    EXPECT_EQ(utf32_to_utf16({'A', 0xDFFF}), bad16);
    EXPECT_EQ(utf32_to_utf16({0x110000}), bad16);
}

TEST(Utf, ReadsSwappedUtf16ByItsMark) {
    const ustring16 native{0xFEFF, 'A', 'B'};
    const ustring16 swapped{0xFFFE, 0x4100, 0x4200};
    EXPECT_EQ(utf16_to_utf8(native), "\xEF\xBB\xBF"
                                     "AB");
    EXPECT_EQ(utf16_to_utf8(swapped), "\xEF\xBB\xBF"
                                      "AB");
    EXPECT_EQ(swap_string_bytes_order(native), swapped);
    EXPECT_EQ(check_BOM_and_swap(swapped), native);
    EXPECT_EQ(check_BOM_and_swap(native), native);
    EXPECT_EQ(check_BOM_and_swap({}), ustring16());
}

TEST(Utf, ReadsOneCharacter) {
    constexpr std::uint64_t none = -1;
    std::uint64_t count = 0;
    EXPECT_EQ(unichar(mixed8.data(), mixed8.size(), 1, count), 0xE9u);
    EXPECT_EQ(count, 2u);
    EXPECT_EQ(unichar(mixed8.data(), mixed8.size(), 2, count), std::uint32_t('?'));
    EXPECT_EQ(count, none);
    EXPECT_EQ(unichar(mixed16.data(), mixed16.size(), 3, count), 0x1F600u);
    EXPECT_EQ(count, 2u);
    EXPECT_EQ(unichar(mixed16.data(), 4, 3, count), std::uint32_t('?'));
    EXPECT_EQ(count, none);
    EXPECT_EQ(unichar(mixed32.data(), mixed32.size(), 3, count), 0x1F600u);
    EXPECT_EQ(count, 1u);
    EXPECT_EQ(unichar(mixed32.data(), mixed32.size(), 4, count), std::uint32_t('?'));
    EXPECT_EQ(count, none);
}

TEST(Utf, FindsCharactersAndPrefixes) {
    constexpr std::uint64_t none = -1;
    const ustring8 text = "a\xC3\xA9\xE2\x82\xAC"
                          "b";
    const std::uint64_t offsets[] = {0, 1, 3, 6, 7, none, none, none};
    for (std::uint64_t number = 0; number < std::size(offsets); ++number)
        EXPECT_EQ(character_index(text, number), offsets[number]) << number;
    EXPECT_EQ(character_index(mixed16, 4), 5u);
    EXPECT_EQ(character_index(ustring16{'A', 0xDC00, 'B'}, 2), none);

    EXPECT_TRUE(begin_with("abc", 1, "bc"));
    EXPECT_FALSE(begin_with("abc", 2, "bc"));
    EXPECT_TRUE(begin_with("abc", 3, ""));
    EXPECT_FALSE(begin_with("abc", 4, ""));
    EXPECT_FALSE(begin_with("abc", none, "bc"));
}

TEST(Utf, ValidatesTheFirstCharacterOnly) {
    EXPECT_TRUE(gh2::validate_utf8("\xC3\xA9\x80", 3));
    EXPECT_FALSE(gh2::validate_utf8("\xC3\xA9", 1));
    EXPECT_FALSE(gh2::validate_utf8("\xC3"
                                    "A",
                                    2));
    EXPECT_FALSE(gh2::validate_utf8("\x80", 1));
    EXPECT_FALSE(gh2::validate_utf8(static_cast<const char*>(nullptr), 1));
}
