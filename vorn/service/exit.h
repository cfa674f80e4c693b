// How the library ends the process, and what it has to clean up.
#pragma once

// Calls the handler and gives its result; without one, exit.
int vorn_serv_exit(int status);
void vorn_serv_set_exit_handler(int (*handler)(int status));

// Two stacks of clean-up routines, of 32 and of 8 places. Pushing gives 0; on a full stack it calls
// vorn_serv_exit(3). A run calls each routine once, the newest first; they may push others.
int vorn_serv_exit_handler_push(void (*routine)(void*), void* argument);
int vorn_serv_thr_exit_handler_push(void (*routine)(void*), void* argument);
void vorn_serv_exit_handlers_run();
void vorn_serv_thr_exit_handlers_run();

// Runs before main in a program that is linked with `-u vorn_serv_record_cwd`, and ends it with
// status 2 if it has no working directory. Nothing in the library refers to it.
extern "C" void vorn_serv_record_cwd();

namespace vorn {

// For a caller that can't go on: vorn_serv_exit, and exit if a handler returns.
[[noreturn]] void fatal_exit(int status);

} // namespace vorn
