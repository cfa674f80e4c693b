#include "trindle/strings.h"

#include <gmock/gmock.h>

#include <cstdio>

using namespace gorv::str;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(Strings, StripOneSetFromEitherEnd) {
    EXPECT_EQ(strip("xxabcxx", "x"), "abc");
    EXPECT_EQ(strip("  abc ", ""), "abc");
    EXPECT_EQ(rstrip("abc", ""), "abc");
    EXPECT_EQ(fstrip("xxx", "x"), "");
    EXPECT_EQ(stripws(" \tx \r\n"), "x");
}

TEST(Strings, TwoSetsOfWhiteSpaceStayApart) {
    EXPECT_EQ(stripws("\vx\f"), "\vx\f");
    EXPECT_EQ(stripallws("\vx \f"), "x");
}

TEST(Strings, SplitKeepsEmptyPiecesButTheLast) {
    EXPECT_THAT(split("a,,b", ','), ElementsAre("a", "", "b"));
    EXPECT_THAT(split("a,,b", ',', true), ElementsAre("a", "b"));
    EXPECT_THAT(split(",a", ',', true), ElementsAre("", "a"));
    EXPECT_THAT(split("a,,", ','), ElementsAre("a", ""));
    EXPECT_THAT(split(",", ','), ElementsAre(""));
    EXPECT_THAT(split("", ','), IsEmpty());
}

TEST(Strings, ReplaceNeverReadsWhatItInserted) {
    EXPECT_EQ(replace("aaa", "aa", "b"), "ba");
    EXPECT_EQ(replace("xx", "x", "xx"), "xxxx");
    EXPECT_EQ(replace("a", "", "b"), "a");
    EXPECT_EQ(squeeze("a--b---c", '-'), "a-b-c");
}

TEST(Strings, ListsAreJoinedAsProse) {
    EXPECT_EQ(join_set_strings({}), "");
    EXPECT_EQ(join_set_strings({"b", "a"}), "a and b");
    EXPECT_EQ(join_set_strings({"c", "a", "b"}), "a, b, and c");
    EXPECT_EQ(int_vect_to_str({3, -1, 10}, ","), "3,-1,10");
}

TEST(Strings, EmptyItemsContainNothing) {
    EXPECT_TRUE(string_search({"", "abc"}, ""));
    EXPECT_FALSE(string_search({"", ""}, ""));
}

TEST(Strings, IdentifiersCutAtTheFirstColon) {
    EXPECT_EQ(remove_sub_id("ABC:12:3"), "ABC");
    EXPECT_EQ(get_sub_id("ABC:12:3"), ":12:3");
    EXPECT_EQ(get_sub_id("ABC"), "");
    EXPECT_EQ(remove_path("/opt/x/lib.so"), "lib.so");
    EXPECT_EQ(remove_path("lib.so"), "lib.so");
}

// What the shell prints for a command.
static std::string shell_output(const std::string& command) {
    FILE* shell = popen(command.c_str(), "r");
    std::string seen(100, '\0');
    seen.resize(fread(seen.data(), 1, seen.size(), shell));
    pclose(shell);
    return seen;
}

TEST(Strings, AQuotedTextPassesTheShellUnchanged) {
    const std::string text = "it's $HOME `id` \"x\" \\ * ;\nend";
    EXPECT_EQ(shell_output("printf %s " + shell_quote(text)), text);
}

TEST(Strings, AWordIsSafeToPasteWithAndWithoutQuotationMarksAroundIt) {
    const std::string text =
        "it's caf\u00E9 $(echo 1) `echo 2` \"; echo 3; \" \\ * ; echo 4 & ~ #!";
    EXPECT_EQ(shell_output("printf %s " + shell_word(text)), text);
    EXPECT_EQ(shell_output(": \"x " + shell_word(text) + "\""), "");
    EXPECT_EQ(shell_word("a\n;b"), "a\\ \\;b");
    EXPECT_EQ(shell_word("/srv/a-b_c@1:2.mount"), "/srv/a-b_c@1:2.mount");
    EXPECT_EQ(shell_word(""), "''");
}

TEST(Strings, ErrnoIsSaidInNumberAndWords) {
    EXPECT_EQ(errno_text("Unable to read x", ENOENT),
              "Unable to read x (2): No such file or directory");
}
