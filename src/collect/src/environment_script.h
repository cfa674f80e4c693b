#pragma once

#include <string>

namespace gorv::collect {

// A shell script that gives a process on another node these variables ("NAME=value"), up to a
// null pointer, without those that belong to this host or session.
std::string environment_script(const char* const* entries);

} // namespace gorv::collect
