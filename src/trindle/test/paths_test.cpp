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
    setenv("JOB", "5", 1);
    unsetenv("GORV_NOT_SET");
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},
        {"~/x", "/home/me/x"},
        {"$HOME/.gorv", "/home/me/.gorv"},
        {"'a b' c", "a b"},
        {"a b", "a"},
        {"$GORV_NOT_SET", "$GORV_NOT_SET"},
        {"${HOME:?}", "/home/me"},
        {"\"$HOME\"/${GORV_NOT_SET:-${HOME:+a b}}c", "/home/me/a"},
        {"${HOST_NAME%%.*}-${#HOST_NAME}-${HOST_NAME#*.}", "n1-11-site.org"},
        {"run$((($JOB + 2) * -3 / 2)).log", "run-10.log"},
        {"run$(($GORV_NOT_SET)).log", "run0.log"},
        {"/usr/bi[n]*/../li?", "/usr/bin/../lib"},
        {"$[]", "$[]"},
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
    const std::string long_name = "${" + std::string(100'000, 'A') + "?}";
    const auto nested = [](const char* text) {
        std::string all;
        for (int i = 0; i < 100'000; ++i)
            all += text;
        return all;
    };
    const std::pair<std::string, std::string> cases[] = {
        {long_name, "word expansion failed with error 3: " + long_name + "\n"},
        {"${HOME?}${#1?}", "word expansion failed with error 5: ${HOME?}${#1?}\n"},
        {"${#HOME:-}", "word expansion failed with error 5: ${#HOME:-}\n"},
        {"$((1/0))", "word expansion failed with error 5: $((1/0))\n"},
        {nested("${A:-"), "word expansion failed with error 5: " + nested("${A:-") + "\n"},
        {"$((" + nested("("), "word expansion failed with error 5: $((" + nested("(") + "\n"},
        {"a;b", "word expansion failed with error 2: a;b\n"},
        {"$(touch made)", "word expansion failed with error 4: $(touch made)\n"},
        {"${GORV_NOT_SET?}", "word expansion failed with error 3: ${GORV_NOT_SET?}\n"},
        {"a${GORV_NOT_SET:?why}", "word expansion failed with error 3: a${GORV_NOT_SET:?why}\n"},
    };
    for (const auto& [text, record] : cases) {
        testing::internal::CaptureStderr();
        EXPECT_THROW(wordexp(text), gorv::log::AlreadyLogged);
        EXPECT_EQ(testing::internal::GetCapturedStderr(), record);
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
        {"$(())", "0"},
        {"${GORV_NOT_SET:-it's} \"me\"", "it's \"me\""},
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
