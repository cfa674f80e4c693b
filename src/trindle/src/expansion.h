// The shell's expansion of a text into words: tilde, variables, arithmetic, quotes and wildcards.
// libc's own crashes on texts such as "$(())", and these come from users and their files.
#pragma once

#include <string>
#include <vector>

namespace gorv::str {

struct Expansion {
    enum Error {
        none = 0, // the numbers are libc's
        bad_character = 2,
        missing_value = 3,
        command = 4,
        syntax = 5,
    };

    Error error = none;
    std::vector<std::string> words;
};

// Variables are "$NAME", "${NAME}" and the latter with -, +, =, ? (also behind a colon), %, # or a
// leading #. Assigning sets nothing, and commands are refused.
Expansion expand(const std::string& text);

// One word, in which only "~/", "~user/" and variables expand.
Expansion expand_names(const std::string& text);

} // namespace gorv::str
