// Whether every public call prints a line (VORN_VERBOSE), and where to (VORN_VERBOSE_OUTPUT_FILE).
#pragma once

// Points to 0 or 1 for the life of the process.
const int* vorn_serv_verbose_mode();
// Gives the mode, or -1 if it is neither 0 nor 1.
int vorn_serv_set_verbose_mode(int mode);

// Empty for standard output. Valid until the thread's next call.
const char* vorn_serv_verbose_output_file();
// Gives 0. A name that is empty, too long or can't be opened gives a warning and 1, and the lines
// go to standard output.
int vorn_serv_set_verbose_output_file(const char* name);

namespace vorn {

void verbose_warning(const char* text);

} // namespace vorn
