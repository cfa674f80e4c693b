#include "KESTA_2/strings/utilities.h"

#include <gtest/gtest.h>

using namespace KESTA_2_18::strings;

TEST(SplitString, CutsAtEverySeparatorUpToTheLimit) {
    const struct {
        ustring8 text;
        ustring8 separator;
        int limit;
        std::vector<ustring8> pieces;
    } cases[] = {
        {"a,b,,c", ",", 0, {"a", "b", "", "c"}},
        {"a,,b,", ",", 0, {"a", "", "b"}},
        {",a", ",", 0, {"", "a"}},
        {"", ",", 0, {}},
        {"abc", "", 0, {"abc"}},
        {"", "", 0, {""}},
        {"a,b,c", ",", 1, {"a", "b,c"}},
        {"a,b,c", ",", 2, {"a", "b", "c"}},
        {"a,b,c", ",", -1, {"a", "b", "c"}},
        {"a,b,", ",", 2, {"a", "b"}},
        {"a::b:c", "::", 0, {"a", "b:c"}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(split_string(c.text, c.separator, c.limit), c.pieces) << c.text.c_str();
    EXPECT_EQ(split_string(std::wstring(L"a,b"), L",", 0), (std::vector<std::wstring>{L"a", L"b"}));
}

TEST(ReplaceAll, NeverSearchesAReplacement) {
    const struct {
        std::string text, search, replacement, result;
        std::uint32_t count;
    } cases[] = {
        {"aaa", "aa", "b", "ba", 1},        {"aaa", "a", "aa", "aaaaaa", 3},
        {"abc", "x", "y", "abc", 0},        {"abc", "", "y", "abc", 0},
        {"a.b.c", ".", "..", "a..b..c", 2},
    };
    for (const auto& c : cases) {
        std::string text = c.text;
        EXPECT_EQ(gh2::replace_all(text, c.search, c.replacement), c.count);
        EXPECT_EQ(text, c.result);
    }
}

TEST(LetterCase, ChangesSingleUnitsOnly) {
    EXPECT_EQ(to_lower("A\xC3\x89Z"), "a\xC3\x89z");
    EXPECT_EQ(to_upper(ustring16{'a', 0xE9, 0x101, 0x161}), (ustring16{'A', 0xE9, 0x101, 0x161}));
    EXPECT_EQ(gh2::toupper("node1"), "NODE1");
    EXPECT_EQ(lower_case("ABCDEF", 1, 3), "AbcDEF");
    EXPECT_EQ(lower_case("ABCDEF", 1, -1), "Abcdef");
    EXPECT_EQ(lower_case("ABCDEF", 4, 2), "ABCDEF");
}

TEST(RemoveBom, TakesOneWholeNativeMark) {
    EXPECT_EQ(remove_BOM("\xEF\xBB\xBF\xEF\xBB\xBF"), "\xEF\xBB\xBF");
    EXPECT_EQ(remove_BOM("\xEF\xBB"), "\xEF\xBB");
    EXPECT_EQ(remove_BOM(ustring16{0xFEFF, 'A'}), ustring16{'A'});
    EXPECT_EQ(remove_BOM(ustring16{0xFFFE, 0x4100}), (ustring16{0xFFFE, 0x4100}));
    EXPECT_EQ(remove_BOM(ustring32{0xFEFF, 'A'}), L"A");
}
