#include "environment_script.h"

#include <algorithm>
#include <filesystem>
#include <string_view>

namespace gorv::collect {

namespace {

// What an entry must not begin with.
constexpr std::string_view SKIPPED[] = {"HOST=",
                                        "HOSTTYPE=",
                                        "HOSTNAME=",
                                        "MACHTYPE=",
                                        "OSTYPE=",
                                        "PMI_RANK=",
                                        "PMI_SIZE=",
                                        "PMI_FD=",
                                        "GORV_NODE=",
                                        "DISPLAY=",
                                        "MPI_LOCALRANKID=",
                                        "MPI_LOCALNRANKS=",
                                        "OMPI_COMM_WORLD_",
                                        "SHLVL=",
                                        "PWD=",
                                        "IFS=",
                                        "_=",
                                        "A__",
                                        "LC_",
                                        "PROFILEREAD"};

// bash refuses to set these, and as "sh" it then ends the script.
constexpr std::string_view READ_ONLY[] = {"BASHOPTS", "BASH_VERSINFO", "EUID",
                                          "PPID",     "SHELLOPTS",     "UID"};

// Paths, which may begin in our current folder. On the nodes that is another.
constexpr std::string_view PATHS[] = {"GORV_CONFIG_XSD", "GORV_ROOT", "GORV_TEST_INSTALL_ROOT"};

constexpr std::string_view LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_";
constexpr std::string_view DIGITS = "0123456789";

bool is_identifier(const std::string& name) {
    return !name.empty() && LETTERS.find(name.front()) != std::string_view::npos &&
           std::ranges::all_of(name, [](char c) {
               return LETTERS.find(c) != std::string_view::npos ||
                      DIGITS.find(c) != std::string_view::npos;
           });
}

std::string double_quote(const std::string& text) {
    std::string quoted = "\"";
    for (const char c : text) {
        if (std::string_view("\\\"$`").find(c) != std::string_view::npos)
            quoted += '\\';
        quoted += c;
    }
    return quoted + "\"";
}

} // namespace

std::string environment_script(const char* const* entries) {
    std::string script = "#!/bin/sh\n";
    for (; *entries; ++entries) {
        const std::string entry = *entries;
        const std::string name = entry.substr(0, entry.find('='));
        // The shell would stop at a name that it can't have.
        if (name.size() == entry.size() || !is_identifier(name) ||
            name.find("BASH_FUNC") != std::string::npos || std::ranges::count(READ_ONLY, name) ||
            std::ranges::any_of(SKIPPED, [&](auto start) { return entry.starts_with(start); }))
            continue;
        std::string value = entry.substr(name.size() + 1);
        if (!value.empty() && std::ranges::count(PATHS, name))
            value = std::filesystem::absolute(value);
        // In this form older shells export their functions.
        if (value.starts_with("() {") && value.ends_with("}"))
            script += name + value + "\nexport " + name + "\n";
        else
            script += "export " + name + "=" + double_quote(value) + "\n";
    }
    return script;
}

} // namespace gorv::collect
