// Prints the version of the math library that an installation uses.

#include "vorn_rt/version.h"

#include <cstdio>
#include <xmmintrin.h>

int main() {
    // The benchmarks run with subnormal numbers off; ask the library in the same state.
    constexpr unsigned flush_to_zero_and_denormals_are_zero = 0x8040;
    _mm_setcsr(_mm_getcsr() | flush_to_zero_and_denormals_are_zero);

    vorn_version_record version;
    VORN_Get_Version(&version);

    constexpr auto banner = "=====VORN INFORMATION=====";
    std::printf("%s\nMajor: %d\nMinor: %d\nUpdate: %d\nBuild: %s\n%s\n", banner, version.major,
                version.minor, version.update, version.build, banner);
    if (std::fflush(stdout) == 0)
        return 0;
    std::perror("Cannot write the version");
    return 1;
}
