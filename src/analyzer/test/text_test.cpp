#include "common/plugin.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace gorv::analyzer;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(Text, LinesAndWords) {
    EXPECT_THAT(lines("a\n\nb\n"), ElementsAre("a", "", "b"));
    EXPECT_THAT(lines(""), IsEmpty());
    EXPECT_THAT(words("  a\tb  c \r\n"), ElementsAre("a", "b", "c"));
    EXPECT_EQ(after("x\nmachine: x86_64\ny", "machine: "), "x86_64");
    EXPECT_EQ(after("x", "machine: "), std::nullopt);
    EXPECT_EQ(quoted("a \"b\" \\"), "\"a \\\"b\\\" \\\\\"");
}

TEST(Text, NumbersSayWhetherTheyWereRead) {
    EXPECT_EQ(number<int>(" +12 kB"), 12);
    EXPECT_EQ(number<int>("-3"), -3);
    EXPECT_EQ(number<double>("\t1.5e3x"), 1500);
    for (const char* text : {"", " ", "x1", "+-1", "99999999999"})
        EXPECT_EQ(number<int>(text), std::nullopt) << text;
    for (const char* text : {"nan", "-inf", "1e999"})
        EXPECT_EQ(number<double>(text), std::nullopt) << text;
}

TEST(Text, LongLinesAreNeitherSearchedNorDeadly) {
    const Pattern pattern("(.*)speed=([0-9]+)(x)?");
    const std::string long_line = std::string(1'000'000, 'x') + "speed=1";
    EXPECT_THAT(match(long_line, pattern), IsEmpty());
    EXPECT_THAT(match_line(long_line + "\nspeed=fast\na speed=2\nspeed=3", "speed", pattern),
                ElementsAre("a speed=2", "a ", "2", ""));
    EXPECT_THAT(match_line("a speed=2", "size", pattern), IsEmpty());
    EXPECT_THAT(match(std::string(1000, 'x'), Pattern("((x*)*)*z")), IsEmpty());
    EXPECT_THROW(Pattern("("), std::invalid_argument);
}
