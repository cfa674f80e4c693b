// Reports of wrong arguments and refused work memory, through one replaceable handler.
#pragma once

#include "vorn/vorn.h"

// Null means the default handler. Gives the one before.
vorn_error_handler* vorn_serv_set_xerbla(vorn_error_handler* handler);
void vorn_serv_set_xerbla_if_unset(vorn_error_handler* handler);

// Both do nothing without a name or a code. The default handler prints an empty line and a message
// with the name's first 20 characters to standard output, and returns.
void vorn_serv_xerbla(const char* name, const int* code, int length);
void vorn_serv_xerbla_default(const char* name, const int* code, int length);

// Both give 1 for a null block, else 0. Only the first reports it, as NO_WORK_MEMORY.
int vorn_serv_check_alloc(const void* block, const char* name);
int vorn_serv_alloc_failed(const void* block, const char* name);

namespace vorn {

constexpr int NO_WORK_MEMORY = 1102;

} // namespace vorn
