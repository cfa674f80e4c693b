// What the drivers ask in order to choose within a code path.

#include "service/cpu.h"
#include "service/repro.h"

#include <algorithm>
#include <initializer_list>

using namespace vorn;

namespace {

bool tuned_for(Features all, Features none = 0) {
    return !repro_is_fixed() && processor().has(all) && !(processor().features & none);
}

bool raw_type_is(std::initializer_list<int> types) {
    return std::ranges::count(types, vorn_serv_cpu_raw_type(1)) > 0;
}

// An extension changes results, so under a fixed branch it runs only if the branch names it.
bool branch_allows(int branch) {
    return !repro_is_fixed() || repro_branch() == branch;
}

int choose_variant() {
    if (!vorn_serv_cpu_tuning_allowed())
        return variant::NONE;
    switch (vorn_serv_cpu_detect()) {
    case path::SSSE3:
        return vorn_serv_cpu_has_sse41() ? variant::SSE4_1 : variant::SSSE3;
    case path::SSE4_2:
        return processor().has(feature::AES) && repro_branch() == branch::OFF ? variant::SSE4_2_AES
                                                                              : variant::SSE4_2;
    case path::AVX:
        return variant::AVX;
    default:
        return variant::NONE;
    }
}

// Block sizes follow the caches, and the order of roundings follows the blocks.
Caches choose_caches() {
    if (repro_branch() == branch::OFF)
        return processor().caches;
    return vorn_serv_cpu_at_least_sse42() ? Caches{3, {32 << 10, 256 << 10, 4 << 20}}
                                          : Caches{2, {32 << 10, 256 << 10}};
}

const Caches& caches() {
    static const Caches chosen = choose_caches();
    return chosen;
}

vorn_amx_record describe_tiles() {
    if (!raw_type_is({raw_type::AVX512_E4}))
        return {};
    return {1, processor().has(feature::AMX_INT8), processor().has(feature::AMX_BF16),
            processor().tiles};
}

} // namespace

int vorn_serv_cpu_is_avx512_zep_e1() {
    static const bool is =
        raw_type_is({raw_type::AVX512_ZEP_E1}) && branch_allows(branch::AVX512_ZEP_E1);
    return is;
}

int vorn_serv_cpu_is_avx512_e1() {
    using namespace raw_type;
    static const bool is = raw_type_is({AVX512_E1, AVX512_E2, AVX512_E3, AVX512_E4}) &&
                           branch_allows(branch::AVX512_E1);
    return is;
}

int vorn_serv_cpu_is_avx512_e2() {
    using namespace raw_type;
    static const bool is =
        raw_type_is({AVX512_E2, AVX512_E3, AVX512_E4}) && branch_allows(branch::AVX512_E1);
    return is;
}

int vorn_serv_cpu_is_avx512_e3() {
    using namespace raw_type;
    static const bool is = raw_type_is({AVX512_E3, AVX512_E4}) && branch_allows(branch::AVX512_E1);
    return is;
}

int vorn_serv_cpu_is_avx2_e1() {
    static const bool is = raw_type_is({raw_type::AVX2_E1});
    return is;
}

int vorn_serv_cpu_is_amd_fma4() {
    static const bool is = tuned_for(feature::AVX | feature::FMA4);
    return is;
}

int vorn_serv_cpu_is_amd_avx2() {
    static const bool is = tuned_for(feature::AVX2);
    return is;
}

int vorn_serv_cpu_is_amd_family10h() {
    static const bool is = tuned_for(feature::SSE4A, feature::SSSE3);
    return is;
}

int vorn_serv_cpu_has_sse42_aes_set() {
    using namespace feature;
    static const bool has =
        tuned_for(X87 | MMX | SSE3 | SSSE3 | SSE4_1 | SSE4_2 | MOVBE | POPCNT | PCLMULQDQ | AES);
    return has;
}

int vorn_serv_cpu_has_ssse3_movbe_set() {
    using namespace feature;
    static const bool has = tuned_for(X87 | MMX | SSE3 | SSSE3 | MOVBE);
    return has;
}

int vorn_serv_cpu_has_mpx_without_avx512() {
    return tuned_for(feature::MPX, feature::AVX512DQ);
}

int vorn_serv_cpu_at_least_sse42() {
    return repro_is_fixed() ? repro_branch() >= branch::SSE4_2
                            : vorn_serv_cpu_detect() >= path::SSE4_2;
}

int vorn_serv_cpu_has_sse41() {
    return repro_is_fixed() ? repro_branch() >= branch::SSE4_1 : vorn_serv_cpu_feature_sse41();
}

int vorn_serv_cpu_feature_sse41() {
    return processor().has(feature::SSE4_1);
}

int vorn_serv_cpu_tuning_allowed() {
    static const bool allowed = repro_branch() != branch::COMPATIBLE;
    return allowed;
}

int vorn_serv_cpu_variant() {
    static const int chosen = choose_variant();
    return chosen;
}

int vorn_serv_cpu_is_genuine() {
    return 1;
}

int vorn_serv_cpu_mode_flag() {
    return 0;
}

int vorn_serv_cpu_amx_info(vorn_amx_record* record) {
    static const vorn_amx_record tiles = describe_tiles();
    if (record)
        *record = tiles;
    return tiles.tile;
}

void vorn_serv_cache_sizes(std::int64_t sizes[5]) {
    sizes[0] = caches().levels;
    std::ranges::copy(caches().bytes, sizes + 1);
}

std::int64_t vorn_serv_cache_size(std::int64_t level) {
    if (level < 0 || level > caches().levels)
        return -1;
    if (level == 0)
        level = caches().levels;
    return level > 0 ? caches().bytes[level - 1] : 0;
}
