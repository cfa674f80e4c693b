#include "trindle/wrap.h"

#include <gmock/gmock.h>

using namespace gorv::str;
using testing::ElementsAre;

TEST(Wrap, LinesBreakAtBlanksOnly) {
    struct {
        const char* text;
        int width;
        const char* indent;
        const char* expected;
    } const cases[] = {
        {"the quick brown fox jumps over the lazy dog", 15, "  ",
         "the quick brown\n  fox jumps\n  over the lazy\n  dog"},
        {"abcdefghijklmnopqrstuvwxyz end\n", 10, "> ", "abcdefghijklmnopqrstuvwxyz\n> end\n"},
        {"aaaa bbbb", 9, "", "aaaa bbbb"},
        {"aaaa bbbb", 4, "", "aaaa\nbbbb"},
        {"a\n\nb", 8, "", "a\n\nb"},
        {"abcde ", 5, "..", "abcde\n.."},
        {"a b c", 1, ">>>>", "a\n>>>>b\n>>>>c"}, // no room behind the indent
        {"", 8, "", ""},
    };
    for (const auto& [text, width, indent, expected] : cases)
        EXPECT_EQ(word_wrap(text, width, indent), expected) << text;
}

TEST(Wrap, DescriptionsStandInOneColumn) {
    const std::string options =
        "-h: show help\n--verbose: print more text than anyone would ever want to read";
    EXPECT_EQ(column_wrap(options, 40, "", ':', true), "-h         show help\n"
                                                       "--verbose  print more text than anyone\n"
                                                       "           would ever want to read");
    EXPECT_TRUE(column_wrap(options, 40, "", ':', false).starts_with("-h:        show help\n"));
    // A separator beyond the width makes no column.
    EXPECT_EQ(column_wrap("aaaa bbbb: c", 5, "> ", ':', true), "aaaa\n> bbbb:\n> c");
    EXPECT_EQ(column_wrap("", 40, "", ':', true), "");
}

TEST(Wrap, EveryBlankBeginsAColumn) {
    EXPECT_EQ(space_wrap("a b c\naaa bb c", 80, ""), "a   b  c\naaa bb c");
}

TEST(Wrap, SmallOnes) {
    EXPECT_THAT(AlignRight({"a", "bbb"}, "> "), ElementsAre(">   a", "> bbb"));
    EXPECT_EQ(clean_previous_formatting("one\ntwo  three\n"), "one two three ");
}
