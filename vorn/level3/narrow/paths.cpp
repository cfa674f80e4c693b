// The tables and the named routines of code paths 4, 3 and 2.
#include "kernels/dgemm/narrow/thin.h"
#include "level3/narrow/driver.h"
#include "level3/narrow/slots.h"
#include "level3/xdgemm.h"
#include "service/buffer_cache.h"
#include "service/cpu.h"

#include <algorithm>
#include <array>

using namespace vorn;
using namespace vorn::narrow;

namespace {

using Row = vorn_dgemm_block_row;
using Desc = vorn_dgemm_block_desc;

constexpr Row AVX{
    .m_r = 8,
    .n_r = 4,
    .k_r = 1,
    .work_slivers = 4,
    .m_min = 2,
    .n_min = 2,
    .k_min = 2,
    .code_mask = 0xaa,
    .block_sizes = vorn_blas_avx_dgemm_block_sizes,
    .plan_buffers = vorn_blas_avx_dgemm_buffer_sizes,
    .alloc_buffers = vorn_blas_avx_dgemm_alloc_buffers,
    .copy_a_n = vorn_blas_avx_dgemm_copyan,
    .copy_a_t = vorn_blas_avx_dgemm_copyat,
    .copy_a_c = vorn_blas_avx_dgemm_copyat,
    .copy_b_n = vorn_blas_avx_dgemm_copybn,
    .copy_b_t = vorn_blas_avx_dgemm_copybt,
    .copy_b_c = vorn_blas_avx_dgemm_copybt,
    .kernel = vorn_blas_avx_dgemm_kernel_callback,
    .pack_a = vorn_blas_avx_dgemm_pack_a,
    .pack_b_complex = vorn_blas_avx_dgemm_pack_b_complex,
};

constexpr Row SSE42{
    .m_r = 2,
    .n_r = 8,
    .k_r = 4,
    .work_slivers = 1,
    .m_min = 4,
    .n_min = 4,
    .k_min = 4,
    .code_mask = 0x7e,
    .block_sizes = vorn_blas_sse42_dgemm_block_sizes,
    .plan_buffers = vorn_blas_avx_dgemm_buffer_sizes,
    .alloc_buffers = vorn_blas_sse42_dgemm_alloc_buffers,
    .copy_a_n = vorn_blas_sse42_dgemm_copyan,
    .copy_a_t = vorn_blas_sse42_dgemm_copyat,
    .copy_a_c = vorn_blas_sse42_dgemm_copyat,
    .copy_b_n = vorn_blas_sse42_dgemm_copybn,
    .copy_b_t = vorn_blas_sse42_dgemm_copybt,
    .copy_b_c = vorn_blas_sse42_dgemm_copybt,
    .kernel = vorn_blas_sse42_dgemm_kernel_callback,
    .pack_a = vorn_blas_sse42_dgemm_pack_a,
    .pack_b_complex = vorn_blas_sse42_dgemm_pack_b_complex,
};

constexpr Row SSSE3{
    .m_r = 4,
    .n_r = 4,
    .k_r = 4,
    .work_slivers = 2,
    .m_min = 2,
    .n_min = 2,
    .k_min = 2,
    .code_mask = 0x17e,
    .block_sizes = vorn_blas_ssse3_dgemm_block_sizes,
    .plan_buffers = vorn_blas_ssse3_dgemm_workspace_size,
    .alloc_buffers = vorn_blas_ssse3_dgemm_workspace_alloc,
    .copy_a_n = vorn_blas_ssse3_dgemm_copyan,
    .copy_a_t = vorn_blas_ssse3_dgemm_copyat,
    .copy_a_c = vorn_blas_ssse3_dgemm_copyat,
    .copy_b_n = vorn_blas_ssse3_dgemm_copybn,
    .copy_b_t = vorn_blas_ssse3_dgemm_copybt,
    .copy_b_c = vorn_blas_ssse3_dgemm_copybt,
    .kernel = vorn_blas_ssse3_dgemm_kernel_call,
    .pack_a = vorn_blas_ssse3_dgemm_copya_planes,
    .pack_b_complex = vorn_blas_ssse3_dgemm_copyb_planes,
};

constexpr Row SSE41{
    .m_r = 4,
    .n_r = 4,
    .k_r = 4,
    .work_slivers = 1,
    .m_min = 4,
    .n_min = 4,
    .k_min = 4,
    .code_mask = 0x7e,
    .block_sizes = vorn_blas_ssse3_dgemm_block_sizes_sse41,
    .plan_buffers = vorn_blas_ssse3_dgemm_workspace_size,
    .alloc_buffers = vorn_blas_ssse3_dgemm_workspace_alloc,
    .copy_a_n = vorn_blas_ssse3_dgemm_copyan_sse41,
    .copy_a_t = vorn_blas_ssse3_dgemm_copyat_sse41,
    .copy_a_c = vorn_blas_ssse3_dgemm_copyat_sse41,
    .copy_b_n = vorn_blas_ssse3_dgemm_copybn_sse41,
    .copy_b_t = vorn_blas_ssse3_dgemm_copybt_sse41,
    .copy_b_c = vorn_blas_ssse3_dgemm_copybt_sse41,
    .kernel = vorn_blas_ssse3_dgemm_kernel_call_sse41,
    .pack_a = vorn_blas_ssse3_dgemm_copya_planes_sse41,
    .pack_b_complex = vorn_blas_ssse3_dgemm_copyb_planes_sse41,
};

constexpr Row ROWS_OF_PATH_4[] = {AVX};
constexpr Row ROWS_OF_PATH_3[] = {SSE42, SSE42}; // without and with AES
constexpr Row ROWS_OF_PATH_2[] = {SSSE3, SSE41};

void take_row(Desc& desc, const Row* rows, std::int32_t index) {
    static_cast<Row&>(desc) = rows[index];
    desc.record_index = index;
}

// A block of B that fits the cache isn't worth packing.
std::int32_t by_size_of_b(i64 n, i64 k, const Desc& desc) {
    const auto bytes = std::min(n, desc.n_block) * std::min(k, desc.k_block) * sizeof(double);
    return bytes > 4 << 20 ? strategy::PACK_B : strategy::B_IN_PLACE;
}

void by_depth(const std::array<Dgemm*, TINY>& routines, const Product& product) {
    if (product.k >= 1 && product.k <= TINY)
        product.give_to(routines[product.k - 1]);
}

constexpr std::array TINY_AVX{vorn_blas_avx_dgemm_tiny_k1, vorn_blas_avx_dgemm_tiny_k2,
                              vorn_blas_avx_dgemm_tiny_k3, vorn_blas_avx_dgemm_tiny_k4,
                              vorn_blas_avx_dgemm_tiny_k5, vorn_blas_avx_dgemm_tiny_k6,
                              vorn_blas_avx_dgemm_tiny_k7, vorn_blas_avx_dgemm_tiny_k8,
                              vorn_blas_avx_dgemm_tiny_k9, vorn_blas_avx_dgemm_tiny_k10};
constexpr std::array TINY_SSE42{vorn_blas_sse42_dgemm_tiny_k1, vorn_blas_sse42_dgemm_tiny_k2,
                                vorn_blas_sse42_dgemm_tiny_k3, vorn_blas_sse42_dgemm_tiny_k4,
                                vorn_blas_sse42_dgemm_tiny_k5, vorn_blas_sse42_dgemm_tiny_k6,
                                vorn_blas_sse42_dgemm_tiny_k7, vorn_blas_sse42_dgemm_tiny_k8,
                                vorn_blas_sse42_dgemm_tiny_k9, vorn_blas_sse42_dgemm_tiny_k10};
constexpr std::array TINY_SSSE3{vorn_blas_ssse3_dgemm_tiny_k1, vorn_blas_ssse3_dgemm_tiny_k2,
                                vorn_blas_ssse3_dgemm_tiny_k3, vorn_blas_ssse3_dgemm_tiny_k4,
                                vorn_blas_ssse3_dgemm_tiny_k5, vorn_blas_ssse3_dgemm_tiny_k6,
                                vorn_blas_ssse3_dgemm_tiny_k7, vorn_blas_ssse3_dgemm_tiny_k8,
                                vorn_blas_ssse3_dgemm_tiny_k9, vorn_blas_ssse3_dgemm_tiny_k10};

} // namespace

const Path narrow::PATH_4{
    .row = AVX,
    .keeps_beta_zero = true,
    .desc_clear = vorn_blas_avx_dgemm_desc_clear,
    .desc_init = vorn_blas_avx_dgemm_desc_init,
    .scale_c = vorn_blas_avx_dgemm_scale_c,
    .tiny = vorn_blas_avx_dgemm_tiny,
    .direct = vorn_blas_avx_dgemm_direct_small,
    .small = vorn_blas_avx_dgemm_small,
    .strategy = vorn_blas_avx_dgemm_strategy,
    .blocked = vorn_blas_avx_dgemm_blocked,
    .release = vorn_blas_avx_dgemm_release,
};

const Path narrow::PATH_3{
    .row = SSE42,
    .keeps_beta_zero = false,
    .desc_clear = vorn_blas_sse42_dgemm_desc_clear,
    .desc_init = vorn_blas_sse42_dgemm_desc_init,
    .scale_c = vorn_blas_sse42_dgemm_scale_c,
    .tiny = vorn_blas_sse42_dgemm_tiny,
    .direct = nullptr,
    .small = vorn_blas_sse42_dgemm_small,
    .strategy = vorn_blas_sse42_dgemm_strategy,
    .blocked = vorn_blas_sse42_dgemm_blocked,
    .release = vorn_blas_sse42_dgemm_release,
};

const Path narrow::PATH_2{
    .row = SSSE3,
    .keeps_beta_zero = false,
    .desc_clear = vorn_blas_ssse3_dgemm_desc_clear,
    .desc_init = vorn_blas_ssse3_dgemm_desc_init,
    .scale_c = vorn_blas_ssse3_dgemm_scale_c,
    .tiny = vorn_blas_ssse3_dgemm_tiny,
    .direct = nullptr,
    .small = vorn_blas_ssse3_dgemm_small,
    .strategy = vorn_blas_ssse3_dgemm_strategy,
    .blocked = vorn_blas_ssse3_dgemm_blocked,
    .release = vorn_blas_ssse3_dgemm_workspace_free,
};

#define VORN_BLOCKED(name, path)                                                                   \
    std::int32_t name(VORN_DGEMM_PARAMETERS, std::int32_t code, Desc* desc) {                      \
        return multiply_blocks(path, VORN_DGEMM_PRODUCT, code, *desc);                             \
    }

// `n`, `k` and `desc` are the call's.
#define VORN_STRATEGY(name, code)                                                                  \
    std::int32_t name(const char*, const char*, const i64*, [[maybe_unused]] const i64* n,         \
                      [[maybe_unused]] const i64* k, const double*, const double*, const i64*,     \
                      const double*, const i64*, const double*, double*, const i64*,               \
                      [[maybe_unused]] const Desc* desc) {                                         \
        return code;                                                                               \
    }

VORN_NARROW_DGEMM(vorn_blas_avx_xdgemm, multiply, PATH_4)
VORN_NARROW_DGEMM(vorn_blas_sse42_xdgemm, multiply, PATH_3)
VORN_NARROW_DGEMM(vorn_blas_ssse3_xdgemm, multiply, PATH_2)

VORN_NARROW_DGEMM(vorn_blas_avx_dgemm_tiny, by_depth, TINY_AVX)
VORN_NARROW_DGEMM(vorn_blas_sse42_dgemm_tiny, by_depth, TINY_SSE42)
VORN_NARROW_DGEMM(vorn_blas_ssse3_dgemm_tiny, by_depth, TINY_SSSE3)

VORN_BLOCKED(vorn_blas_avx_dgemm_blocked, PATH_4)
VORN_BLOCKED(vorn_blas_sse42_dgemm_blocked, PATH_3)
VORN_BLOCKED(vorn_blas_ssse3_dgemm_blocked, PATH_2)

VORN_STRATEGY(vorn_blas_avx_dgemm_strategy, strategy::KEEP_A)
VORN_STRATEGY(vorn_blas_sse42_dgemm_strategy, strategy::PACK_B)
VORN_STRATEGY(vorn_blas_ssse3_dgemm_strategy, by_size_of_b(*n, *k, *desc))

void vorn_blas_avx_dgemm_desc_clear(Desc* desc) {
    *desc = {};
}
void vorn_blas_sse42_dgemm_desc_clear(Desc* desc) {
    *desc = {};
}
void vorn_blas_ssse3_dgemm_desc_clear(Desc* desc) {
    *desc = {};
}

void vorn_blas_avx_dgemm_desc_init(Desc* desc) {
    take_row(*desc, ROWS_OF_PATH_4, 0);
}
void vorn_blas_sse42_dgemm_desc_init(Desc* desc) {
    take_row(*desc, ROWS_OF_PATH_3, vorn_serv_cpu_variant() == variant::SSE4_2_AES);
}
void vorn_blas_ssse3_dgemm_desc_init(Desc* desc) {
    take_row(*desc, ROWS_OF_PATH_2, vorn_serv_cpu_has_sse41() != 0);
}

void vorn_blas_avx_dgemm_release(void* block) {
    vorn_serv_deallocate(block);
}
void vorn_blas_sse42_dgemm_release(void* block) {
    vorn_serv_deallocate(block);
}
void vorn_blas_ssse3_dgemm_workspace_free(void* block) {
    vorn_serv_deallocate(block);
}
