#include "trindle/paths.h"

#include "trindle/log.h"

#include <gtest/gtest.h>
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

using namespace gorv::str;

TEST(Paths, WordExpansionGivesTheFirstWord) {
    setenv("HOME", "/home/me", 1);
    setenv("HOST_NAME", "n1.site.org", 1);
    unsetenv("GORV_NOT_SET");
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},
        {"~/x", "/home/me/x"},
        {"$HOME/.gorv", "/home/me/.gorv"},
        {"'a b' c", "a b"},
        {"a b", "a"},
        {"$GORV_NOT_SET", "$GORV_NOT_SET"},
        {"\"$HOME\"/${GORV_NOT_SET:-${HOME:+a b}}c", "/home/me/a"},
        {"${HOST_NAME%%.*}-${HOST_NAME#*.}", "n1-site.org"},
        {"${HOME#${HOME%/*}}", "/me"},
        {"/usr/bi[n]*/../li?", "/usr/bin/../lib"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(wordexp(text), expected) << text;
    testing::internal::CaptureStderr();
    wordexp("'a b'");
    wordexp("a.clp b.clp");
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "Only the first of several words counts: a.clp b.clp\n");
}

TEST(Paths, WhatCannotBeExpandedIsLoggedAndThrows) {
    std::string nested;
    for (int i = 0; i < 100'000; ++i)
        nested += "${A:-";
    const std::pair<std::string, int> cases[] = {
        {"a;b", 2},
        {"$(touch made)", 4},
        {"${GORV_NOT_SET:-$(touch made)}", 4},
        {"${x", 5},
        // What libc would crash on, or do besides.
        {nested, 5},
        {"$(())", 5},
        {"$[]", 5},
        {"${GORV_NOT_SET:-$@a}", 5},
        {"${HOME#${@}}", 5},
        {"${#HOME-}", 5},
        {"a${GORV_NOT_SET:?why}", 5},
        {"${GORV_NOT_SET=touch}", 5},
    };
    for (const auto& [text, error] : cases) {
        testing::internal::CaptureStderr();
        EXPECT_THROW(wordexp(text), gorv::log::AlreadyLogged);
        EXPECT_EQ(testing::internal::GetCapturedStderr(),
                  "word expansion failed with error " + std::to_string(error) + ": " + text + "\n");
    }
    EXPECT_FALSE(std::filesystem::exists("made"));
}

TEST(Paths, NamesFromACommandLineStayWhole) {
    setenv("HOME", "/home/my self", 1);
    const std::pair<const char*, const char*> cases[] = {
        {"~/plain.db", "/home/my self/plain.db"},
        {"~/run(1) \"it's\" $5.db", "/home/my self/run(1) \"it's\" $5.db"},
        {"$HOME/x", "/home/my self/x"},
        {"${HOME}/my run.db", "/home/my self/my run.db"},
        {"a{b}.db", "a{b}.db"},
        {"`id`$(id).db", "`id`$(id).db"},
        {"back\\slash file", "back\\slash file"},
        {"~my file", "~my file"},
        {"two\nlines", "two\nlines"},
        {"$((1))$[1].db", "$((1))$[1].db"},
        {"${GORV_NOT_SET:-it} \"me\"", "it \"me\""},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(expand_path(text), expected) << text;
    unsetenv("HOME");
    EXPECT_EQ(expand_path("$HOME/x"), std::string(getpwuid(getuid())->pw_dir) + "/x");
}

TEST(Paths, CutIntoTheirParts) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"/usr/lib/libx.so", "libx.so", "/usr/lib"},
        {"/usr/lib/", "", "/usr"},
        {"name", "name", "."},
        {"/", "", "/"},
        {"//x", "x", "//"},
        {"", "", "."},
    };
    for (const auto& [path, last, directory] : cases) {
        EXPECT_EQ(gorv::str::basename(path), last) << path;
        EXPECT_EQ(gorv::str::dirname(path), directory) << path;
    }
}

TEST(Paths, LibraryNamesLoseTheirFileName) {
    const std::pair<const char*, const char*> cases[] = {
        {"/opt/x/libgorv_json.so", "gorv_json"},
        {"libm.a", "m"},
        {"libfoo.so.1", "foo.so.1"},
        {"lib", "lib"},
        {"x/y", "y"},
        {"summary.so", "summary"},
    };
    for (const auto& [path, name] : cases)
        EXPECT_EQ(get_lib_name(path), name) << path;
}
