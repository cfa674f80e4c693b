/* What the math library tells of itself. The texts are constants of the library. */
#pragma once

#include <stdint.h>

struct vorn_version_record {
    int32_t major;
    int32_t minor;
    int32_t update;
    const char* status;
    const char* build;
    const char* processor;
    const char* platform;
};
