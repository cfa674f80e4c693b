// The math library's version, for programs that don't link the library itself.
#pragma once

#include "vorn/version.h"

// Fills the record; a null pointer does nothing. Uses no floating point, so it works in any
// rounding or denormal mode.
extern "C" void VORN_Get_Version(vorn_version_record* record);
