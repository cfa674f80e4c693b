// Copies that know the size of their destination, `dmax`, and refuse what doesn't fit. They give 0
// or the code of the violation, which also goes to a handler; the default one ignores it.
#pragma once

#include <cstddef>

namespace vorn {

namespace violation {
constexpr int NULL_POINTER = 400, ZERO_SIZE = 401, TOO_LARGE = 403, OVERLAP = 404, NO_ROOM = 406,
              UNTERMINATED = 407;
} // namespace violation

// The largest size that a string routine takes, and the largest destination of memcpy_s.
constexpr std::size_t STRING_MAX = 4096, MEMORY_MAX = 256 << 20;

// After a failure only memcpy_s has touched the destination: if that was valid, it is all zeros.
int memcpy_s(void* dest, std::size_t dmax, const void* src, std::size_t smax);
int memcpy_s_unbounded(void* dest, std::size_t dmax, const void* src, std::size_t smax);
int memmove_s(void* dest, std::size_t dmax, const void* src, std::size_t smax);

// At most dmax; 0 for null and for an invalid dmax.
std::size_t strnlen_s(const char* text, std::size_t dmax);
// Take at most `slen` characters and terminate. What doesn't fit leaves the destination empty.
int strncpy_s(char* dest, std::size_t dmax, const char* src, std::size_t slen);
int strncat_s(char* dest, std::size_t dmax, const char* src, std::size_t slen);

// The message is valid during the call; the pointer is always null.
using ConstraintHandler = void(const char* message, void* pointer, int code);

} // namespace vorn

// Null means vorn_serv_ignore_constraint. Both give the handler before.
vorn::ConstraintHandler* vorn_serv_set_mem_constraint_handler(vorn::ConstraintHandler* handler);
vorn::ConstraintHandler* vorn_serv_set_str_constraint_handler(vorn::ConstraintHandler* handler);

// The first two call the handler of their family.
vorn::ConstraintHandler vorn_serv_mem_constraint, vorn_serv_str_constraint,
    vorn_serv_ignore_constraint;

void vorn_serv_mem_fill(void* dest, int length, unsigned char value);
