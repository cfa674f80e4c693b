// What the library tells of itself. Needs no OpenMP, so that libvorn_rt doesn't.
#pragma once

#include "vorn/version.h"

// Takes null. The text of the processor names the code that runs, so this fixes the code path.
void vorn_serv_get_version(vorn_version_record* record);

// Both write at most `length` bytes: the first a terminator among them, the second none, but blanks
// up to the length.
void vorn_serv_get_version_string(char* buffer, int length);
void vorn_serv_get_version_string_padded(char* buffer, int length);
