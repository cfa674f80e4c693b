// Starting programs that outlive a Ctrl-C: they run in sessions of their own.
#pragma once

#include <sys/types.h>

#include <array>
#include <string>
#include <vector>

namespace gorv::launcher {

// Starts a program with these files as standard input, output and error, and the variables,
// "NAME=value", in addition to this process's own. Returns 0 or the number of the error.
int start_program(pid_t& id, std::vector<std::string> arguments, std::vector<std::string> variables,
                  const std::array<int, 3>& files);

} // namespace gorv::launcher
