#include "environment_script.h"

#include "temporary_directory.h"

#include <gmock/gmock.h>

#include <cstdio>
#include <fstream>
#include <vector>

using namespace gorv::collect;

// What a shell on a node has after it has read the script for these variables.
std::string evaluate(const std::string& shell, std::vector<const char*> entries,
                     const std::string& command) {
    const TemporaryDirectory directory;
    entries.push_back(nullptr);
    std::ofstream(directory / "env") << environment_script(entries.data());
    FILE* output = popen(("exec 2>&1; env -i PATH=\"$PATH\" " + shell + " -c '. " +
                          (directory / "env") + "; " + command + "'")
                             .c_str(),
                         "r");
    std::string text;
    for (int c; (c = fgetc(output)) != EOF;)
        text += static_cast<char>(c);
    pclose(output);
    return text;
}

TEST(EnvironmentScript, GivesVariablesAndFunctionsToEveryShell) {
    const std::vector<const char*> entries = {
        "NAME=a$HOME`id`\"quoted\"\\ 'and'\nmore",
        "a.b=1", // no name for a shell
        "UID=7", // never writable
        "SAY=() {  echo \"hello $1\"\n}",
        "TEXT=a() { touch /tmp/bad; }", // no function
        "OPEN=() {",
        "LAST=1",
    };
    for (const std::string shell : {"dash", "bash", "bash --posix"})
        EXPECT_EQ(evaluate(shell, entries, "echo \"$NAME|$TEXT|$OPEN|$LAST\"; SAY you"),
                  "a$HOME`id`\"quoted\"\\ 'and'\nmore|a() { touch /tmp/bad; }|() {|1\nhello you\n")
            << shell;
}

TEST(EnvironmentScript, MakesPathsOfTheInstallationAbsolute) {
    const std::string here = std::filesystem::current_path();
    const char* const entries[] = {"GORV_ROOT=build/gorv", "GORV_CONFIG_XSD=/a.xsd", "OTHER=a/b",
                                   nullptr};
    EXPECT_EQ(environment_script(entries), "#!/bin/sh\nexport GORV_ROOT=\"" + here +
                                               "/build/gorv\"\nexport GORV_CONFIG_XSD=\"/a.xsd\"\n"
                                               "export OTHER=\"a/b\"\n");
}

TEST(EnvironmentScript, LeavesOutWhatBelongsToThisHostAndSession) {
    const char* const entries[] = {
        "HOST=a",     "HOSTNAME=a",  "HOSTS=a", "PWD=/a",     "_=/a",
        "LC_ALL=C",   "LANG=C",      "SHLVL=1", "DISPLAY=:0", "BASH_FUNC_x%%=() {  :\n}",
        "PMI_RANK=1", "GORV_NODE=a", nullptr};
    EXPECT_EQ(environment_script(entries), "#!/bin/sh\nexport HOSTS=\"a\"\nexport LANG=\"C\"\n");
}
