#include "service/version.h"

#include "model/version.h"
#include "service/cpu.h"

#include <algorithm>
#include <string>

namespace vorn {
namespace {

using namespace raw_type;
using namespace gorv::version;

constexpr char STATUS[] = "Product", PLATFORM[] = "Kavro(R) 64 architecture";

// The raw type whose code runs; under a fixed branch that is less than the processor's.
int running_type() {
    if (!vorn_serv_cpu_tuning_allowed())
        return COMPATIBLE;
    switch (const int path = vorn_serv_cpu_detect()) {
    case path::AVX512:
        return vorn_serv_cpu_amx_info(nullptr) ? AVX512_E4
               : vorn_serv_cpu_is_avx512_e3()  ? AVX512_E3
               : vorn_serv_cpu_is_avx512_e2()  ? AVX512_E2
               : vorn_serv_cpu_is_avx512_e1()  ? AVX512_E1
                                               : AVX512;
    case path::AVX512_ZEP:
        return vorn_serv_cpu_is_avx512_zep_e1() ? AVX512_ZEP_E1 : AVX512_ZEP;
    case path::AVX2:
        return vorn_serv_cpu_is_avx2_e1() ? AVX2_E1 : AVX2;
    default:
        return path;
    }
}

#define NAME_OF_AVX2 "Kavro(R) Advanced Vector Extensions 2 (Kavro(R) AVX2)"
#define NAME_OF_AVX512 "Kavro(R) Advanced Vector Extensions 512 (Kavro(R) AVX-512)"

const char* processor_text(int type) {
    switch (type) {
    case GENERIC:
        return "Kavro(R) Streaming SIMD Extensions 2 (Kavro(R) SSE2) enabled processors";
    case SSSE3:
        return "Kavro(R) Supplemental Streaming SIMD Extensions 3 (Kavro(R) SSSE3) enabled "
               "processors";
    case SSE4_2:
        return "Kavro(R) Streaming SIMD Extensions 4.2 (Kavro(R) SSE4.2) enabled processors";
    case AVX:
        return "Kavro(R) Advanced Vector Extensions (Kavro(R) AVX) enabled processors";
    case AVX2:
        return NAME_OF_AVX2 " enabled processors";
    case AVX2_E1:
        return NAME_OF_AVX2 " enabled processors with VNNI";
    case AVX512_ZEP:
        return NAME_OF_AVX512 " enabled many-core ZEP processors";
    case AVX512_ZEP_E1:
        return NAME_OF_AVX512 " enabled many-core ZEP processors with AVX512_4FMAPS and "
                              "AVX512_4VNNIW";
    case AVX512:
        return NAME_OF_AVX512 " enabled processors";
    case AVX512_E1:
        return NAME_OF_AVX512 " enabled processors with VNNI";
    case AVX512_E2:
        return NAME_OF_AVX512 " enabled processors with VNNI, EVEX-encoded AES and carry-less "
                              "multiplication of quadwords";
    case AVX512_E3:
        return NAME_OF_AVX512 " enabled processors with VNNI and bfloat16";
    case AVX512_E4:
        return NAME_OF_AVX512 " enabled processors with VNNI, bfloat16, and AMX for bfloat16 and "
                              "8-bit integers";
    default:
        return "Kavro(R) Architecture processors";
    }
}

std::string version_string() {
    return "Kavro(R) Parvex Vorn Library Version " + std::to_string(vorn_major) + "." +
           std::to_string(vorn_update) + "-" + STATUS + " Build " + vorn_build + " for " +
           PLATFORM + " applications";
}

} // namespace
} // namespace vorn

using namespace vorn;

void vorn_serv_get_version(vorn_version_record* record) {
    if (record)
        *record = {vorn_major, vorn_minor, vorn_update,
                   STATUS,     vorn_build, processor_text(running_type()),
                   PLATFORM};
}

void vorn_serv_get_version_string(char* buffer, int length) {
    if (buffer && length > 0)
        buffer[version_string().copy(buffer, length - 1)] = 0;
}

void vorn_serv_get_version_string_padded(char* buffer, int length) {
    if (buffer && length > 0)
        std::fill(buffer + version_string().copy(buffer, length), buffer + length, ' ');
}
