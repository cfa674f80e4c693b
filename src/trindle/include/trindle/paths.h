// Paths as texts; nothing here but the two expansions looks at the file system.
#pragma once

#include <string>

namespace gorv::str {

// The first word of libc's expansion of tilde, variables, wildcards and quotes; further ones are
// logged. Commands and sums are refused, and so are the forms of "${NAME}" with "?", "=" or
// "#NAME". A text that expands to no word comes back as it is; one that can't be expanded is logged
// and throws log::AlreadyLogged.
std::string wordexp(const std::string& text);

// The same for a path that a person named on a command line, where a blank, a
// bracket or a quote belongs to the name: "my run(1).db" is one file. Tilde and
// variables still expand.
std::string expand_path(const std::string& text);

// What follows the last "/": nothing for "dir/".
std::string basename(const std::string& path);
// As the command dirname says it: "." for a bare name, "/usr" for "/usr/lib/".
std::string dirname(const std::string& path);
// "json" for "/opt/x/libjson.so", "summary" for "summary.so".
std::string get_lib_name(const std::string& path);

} // namespace gorv::str
