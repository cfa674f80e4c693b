// What the library learns from its surroundings. Every variable is read through here.
#pragma once

#include <string>
#include <string_view>

// Gives the value's length, at most 4096. The buffer is left empty if the variable is unset or not
// allowed (giving 0), and if the value doesn't fit (giving minus its length).
int vorn_serv_getenv(const char* name, char* buffer, int length);

// Above 0, only LANG, VORNROOT and the two library paths are allowed.
void vorn_serv_set_restricted_env(int flag);
int vorn_serv_restricted_env();

// 1 in a program without the dynamic C library.
int vorn_serv_is_static();

namespace vorn {

// What vorn_serv_getenv leaves in a buffer of this length, with a terminator behind it. It needs no
// memory: the text is the environment's own, and lasts until the variable changes.
std::string_view variable(const char* name, int length);

// Empty if it can't be read. May throw std::bad_alloc.
std::string file_text(const std::string& path);

} // namespace vorn
