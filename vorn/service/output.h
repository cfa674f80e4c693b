// The library's formatted input and output, and its numbered messages.
#pragma once

#include <cstdarg>
#include <cstddef>
#include <cstdio>

// As those of the C library.
std::FILE* vorn_serv_fopen(const char* path, const char* mode);
int vorn_serv_fclose(std::FILE* file);
[[gnu::format(printf, 1, 2)]] int vorn_serv_printf(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int vorn_serv_printf_stderr(const char* format, ...);
int vorn_serv_vfprintf(std::FILE* file, const char* format, std::va_list arguments);
int vorn_serv_vprintf(const char* format, std::va_list arguments);
int vorn_serv_vprintf_stderr(const char* format, std::va_list arguments);
[[gnu::format(scanf, 2, 3)]] int vorn_serv_sscanf(const char* text, const char* format, ...);
[[gnu::format(scanf, 2, 3)]] int vorn_serv_fscanf(std::FILE* file, const char* format, ...);

// Writes nothing of a text of more than 1023 characters. Gives the result of fputs.
[[gnu::format(printf, 2, 3)]] int vorn_serv_fprintf(std::FILE* file, const char* format, ...);

// Give the length. A text that doesn't fit gives -1 and leaves the buffer empty.
int vorn_serv_vsnprintf(char* buffer, std::size_t size, const char* format, std::va_list arguments);
[[gnu::format(printf, 3, 4)]] int vorn_serv_snprintf(char* buffer, std::size_t size,
                                                     const char* format, ...);

// The same, but with a `max` below the size, or of SIZE_MAX, too long a text is kept cut.
int vorn_serv_vsnprintf_max(char* buffer, std::size_t size, std::size_t max, const char* format,
                            std::va_list arguments);
[[gnu::format(printf, 4, 5)]] int vorn_serv_snprintf_max(char* buffer, std::size_t size,
                                                         std::size_t max, const char* format, ...);

// In all that follows `count` is the number of arguments behind it, and a text of more than 511
// characters becomes empty. Standard error is taken if `to_stderr` is 1.

// A message, from the catalogue vorn_msg.cat if there is one, and a newline.
void vorn_serv_print(int to_stderr, int number, int count, ...);
// Not formatted if the count is 0; else valid until the thread's next call.
const char* vorn_serv_message_text(int number, int count, ...);

// These print nothing if the count is 0.
[[gnu::format(printf, 2, 4)]] void vorn_serv_print_text(int to_stderr, const char* format,
                                                        int count, ...);
[[gnu::format(printf, 2, 4)]] void vorn_serv_fprint_text(std::FILE* file, const char* format,
                                                         int count, ...);

// 1 if both begin with the same letter, in either case.
int vorn_serv_lsame(const char* a, const char* b);

namespace vorn {

constexpr std::size_t MESSAGE_SIZE = 512;

namespace message {
constexpr int EMPTY_LINE = 0, CANNOT_LOAD = 1, WRONG_PARAMETER = 6, CONDITION = 7, NO_WORKSPACE = 8,
              INCOMPATIBLE_PARAMETERS = 9, NO_WORK_MEMORY = 1102, WRONG_BRANCH = 1222,
              SYSTEM_TOO_OLD = 1223, NEEDS_SSE2 = 1224, COPROCESSOR = 1225, UNKNOWN_PATH = 1226;
} // namespace message

} // namespace vorn
