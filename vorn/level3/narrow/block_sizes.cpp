#include "level3/narrow/slots.h"
#include "service/cpu.h"

#include <algorithm>

using namespace vorn;
using namespace vorn::narrow;

i64 narrow::depth_block(i64 k, i64 k_r) {
    if (k < 256)
        return std::max<i64>(128, round_up(k, k_r));
    return k > 256 && k < 512 ? round_up(k / 2, k_r) : 256;
}

namespace {

constexpr i64 MIB = 1 << 20;

// A level that the processor lacks has 0 bytes. If none is known, all count as large.
bool cache_is_at_most(int level, i64 bytes) {
    i64 sizes[5];
    vorn_serv_cache_sizes(sizes);
    return sizes[0] != 0 && sizes[level] <= bytes;
}

i64 whole_strips(i64 lines, i64 strip, i64 most) {
    return round_up(std::clamp(lines, strip, most), strip);
}

void choose_blocks(vorn_dgemm_block_desc& desc, i64 m_block, i64 n_block, i64 k) {
    choose(desc.m_block, m_block);
    choose(desc.n_block, n_block);
    choose(desc.k_block, depth_block(k, desc.k_r));
}

} // namespace

void vorn_blas_avx_dgemm_block_sizes(const i64* m, const i64* n, const i64* k,
                                     vorn_dgemm_block_desc* desc) {
    desc->m_block = 0;
    choose_blocks(*desc, whole_strips(*m, desc->m_r, 5000),
                  whole_strips(*n, desc->n_r, *k < 32 ? 16 : 256), *k);
}

void vorn_blas_sse42_dgemm_block_sizes(const i64*, const i64* n, const i64* k,
                                       vorn_dgemm_block_desc* desc) {
    choose_blocks(*desc, cache_is_at_most(3, 4 * MIB) ? 384 : 640,
                  whole_strips(*n, desc->n_r, 5000), *k);
}

void vorn_blas_ssse3_dgemm_block_sizes(const i64*, const i64* n, const i64* k,
                                       vorn_dgemm_block_desc* desc) {
    choose_blocks(*desc, 512, std::clamp<i64>(*n, desc->n_r, 10000), *k);
}

void vorn_blas_ssse3_dgemm_block_sizes_sse41(const i64*, const i64* n, const i64* k,
                                             vorn_dgemm_block_desc* desc) {
    choose_blocks(*desc, cache_is_at_most(2, 3 * MIB) ? 448 : 1000,
                  whole_strips(*n, desc->n_r, 10000), *k);
}
