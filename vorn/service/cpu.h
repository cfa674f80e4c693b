// Which code runs. The processor's features, the cap on the instructions and the branch of the
// reproducibility mode give a raw type, and that a code path. The first query fixes the path for
// the life of the process; most predicates keep their first answer too. Any thread may ask.
#pragma once

#include "service/processor.h"

#include <cstdint>

// The number of a code path.
using vorn_cpu_type = int;

namespace vorn {

namespace path {
constexpr vorn_cpu_type GENERIC = 0, SSSE3 = 2, SSE4_2 = 3, AVX = 4, AVX2 = 5, AVX512_ZEP = 6,
                        AVX512 = 7;
} // namespace path

// Up to 7, but for COMPATIBLE, a raw type is its path.
namespace raw_type {
constexpr int GENERIC = 0, COMPATIBLE = 1, SSSE3 = 2, SSE4_2 = 3, AVX = 4, AVX2 = 5, AVX512_ZEP = 6,
              AVX512 = 7, AVX512_ZEP_E1 = 8, AVX512_E1 = 9, AVX512_E2 = 10, AVX512_E3 = 12,
              AVX512_E4 = 14, AVX2_E1 = 15;
} // namespace raw_type

// The answers of vorn_serv_cpu_variant.
namespace variant {
constexpr int NONE = 0, SSSE3 = 32, SSE4_1 = 33, SSE4_2 = 64, SSE4_2_AES = 66, AVX = 128;
} // namespace variant

} // namespace vorn

// The code path. Ends the process on a processor without SSE2.
vorn_cpu_type vorn_serv_cpu_detect();
// 0, 1, 3, 5, 6, 7, 8, 9 for the paths 0, 0 under COMPATIBLE, and 2 to 7.
int vorn_serv_cpu_level();
// Query 0: the code path, or -1 while it isn't fixed. Any other: the raw type that features and cap
// give now, whatever the branch.
int vorn_serv_cpu_raw_type(int query);
// The same raw type; without SSE2 it gives -1 and sets the error to 1.
int vorn_serv_cpu_detect_raw(int* error);

// As vorn_enable_instructions. Without a cap all is allowed but tiles and AVX2_E1.
int vorn_serv_enable_instructions(int cap);
// Whether the cap allows them; the processor may still lack them.
int vorn_serv_sse42_enabled();
int vorn_serv_avx_enabled();
int vorn_serv_avx2_enabled();
int vorn_serv_avx512_enabled();
int vorn_serv_avx512_zep_enabled();

// Whether a path may use these extensions; each of E1 to E3 implies those before it.
int vorn_serv_cpu_is_avx512_zep_e1();
int vorn_serv_cpu_is_avx512_e1();
int vorn_serv_cpu_is_avx512_e2();
int vorn_serv_cpu_is_avx512_e3();
int vorn_serv_cpu_is_avx2_e1();

// By features, whatever their names say; all 0 under a fixed branch.
int vorn_serv_cpu_is_amd_fma4();
int vorn_serv_cpu_is_amd_avx2();
int vorn_serv_cpu_is_amd_family10h(); // SSE4A without SSSE3
int vorn_serv_cpu_has_sse42_aes_set();
int vorn_serv_cpu_has_ssse3_movbe_set();
int vorn_serv_cpu_has_mpx_without_avx512();

// Under a fixed branch that decides, else the processor.
int vorn_serv_cpu_at_least_sse42();
int vorn_serv_cpu_has_sse41();

int vorn_serv_cpu_feature_sse41();
int vorn_serv_cpu_tuning_allowed(); // 1 but under COMPATIBLE
int vorn_serv_cpu_variant();
int vorn_serv_cpu_is_genuine(); // always 1
int vorn_serv_cpu_mode_flag();  // always 0

struct vorn_amx_record {
    std::int32_t tile, int8, bf16;
    vorn::TileLimits limits;
};

// 1 if tiles may be used. Fills the record, if there is one; with zeros if they may not.
int vorn_serv_cpu_amx_info(vorn_amx_record* record);

// The number of levels, which may be 0, then the bytes of four levels. With any branch but OFF
// they are the same on every processor.
void vorn_serv_cache_sizes(std::int64_t sizes[5]);
// Of level 1, 2, ..., or of the last for 0 (0 bytes if there is none); -1 for any other.
std::int64_t vorn_serv_cache_size(std::int64_t level);
