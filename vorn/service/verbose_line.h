// The line that a public call prints in verbose mode. Any thread may print.
#pragma once

struct vorn_verbose_record {
    char call[450];
    double seconds;
};

namespace vorn::interface {
constexpr int STDCALL = -2, CDECL = -1, UNNAMED = 0, LP64 = 1, ILP64 = 2;
} // namespace vorn::interface

// Prints the call with its time and the settings in force, whatever the mode, and gives 0. Before
// the first line of a process comes a header, which names the interface.
int vorn_serv_verbose_print(int interface, const char* call, double seconds);

// Appends at `position`, where `room` characters and a terminator fit, and gives the new end. A
// text that doesn't fit is left out and uses up the room.
[[gnu::format(printf, 3, 4)]] char* vorn_serv_format_append(char* position, int* room,
                                                            const char* format, ...);
