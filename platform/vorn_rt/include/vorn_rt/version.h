// What the math library tells of itself.
#pragma once

#include <cstdint>

struct vorn_version_record {
    std::int32_t major;
    std::int32_t minor;
    std::int32_t update;
    const char* status;
    const char* build;
    const char* processor;
    const char* platform;
};

// Fills the record; a null pointer does nothing. The texts are constants of the
// library. Uses no floating point, so it works in any rounding or denormal mode.
extern "C" void VORN_Get_Version(vorn_version_record* record);
