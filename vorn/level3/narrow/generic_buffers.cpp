// Block sizes and buffers of the generic path's three blockings.
#include "level3/narrow/generic.h"
#include "level3/narrow/slots.h"
#include "service/buffer_cache.h"

#include <algorithm>

using namespace vorn;
using namespace vorn::narrow;

namespace {

constexpr i64 PAGE = 4096, LINES = 128; // processors fetch cache lines in pairs

struct Sizes {
    i64 m, n, k;
};

Sizes capped_blocks(Sizes product, Sizes unit, i64 most_rows, i64 most_columns) {
    return {std::min(round_up(product.m, unit.m), most_rows),
            std::clamp(product.n, unit.n, most_columns), depth_block(product.k, unit.k)};
}

constexpr Sizes PLAIN{2, 12, 4}, ZEN{12, 4, 2}, FAM10H{4, 4, 4};

// The shallower a large product is, the more rows share a packed block of B.
Sizes plain_blocks(Sizes product) {
    const auto [m, n, k] = product;
    const i64 k_block = k > 128 && k <= 256 ? k / 8 * 4 : 128, depth = std::min(k, k_block);
    const i64 shallow = depth <= 16 ? 1536 : depth <= 32 ? 1024 : depth <= 64 ? 768 : 512;
    return {k <= 256 && m + n >= 10000 ? shallow : 512, std::min<i64>(n, 416 * PLAIN.n), k_block};
}

Sizes zen_blocks(Sizes product) {
    return capped_blocks(product, ZEN, 504, 5000);
}

Sizes fam10h_blocks(Sizes product) {
    return capped_blocks(product, FAM10H, 128, 384);
}

struct Panels {
    void* block = nullptr;
    char *a = nullptr, *b = nullptr, *work = nullptr;
};

i64 bytes_of(i64 lines, i64 depth) {
    return lines * depth * i64(sizeof(double));
}

char* align_past(char* address, i64 boundary) {
    return align_up(address + 1, boundary);
}

Panels plain_panels(Sizes blocks) {
    const i64 a_bytes = bytes_of(blocks.m, blocks.k), work_bytes = bytes_of(2 * PLAIN.n, blocks.k);
    char* block = static_cast<char*>(
        vorn_serv_allocate(a_bytes + work_bytes + bytes_of(blocks.n, blocks.k) + 18176, LINES));
    if (!block)
        return {};
    char* behind_a = block + a_bytes + 8704;
    return {block, align_past(block, PAGE), align_past(behind_a + work_bytes + 768, PAGE),
            align_past(behind_a, LINES) + 512};
}

Panels zen_panels(Sizes blocks) {
    if (blocks.m == 0 || blocks.n == 0 || blocks.k == 0)
        return {};
    void* block = vorn_serv_allocate(bytes_of(blocks.m + blocks.n, blocks.k) + 16896, LINES);
    if (!block)
        return {};
    char* a = align_up(block, PAGE);
    return {block, a, align_up(a + bytes_of(blocks.m, blocks.k), PAGE)};
}

Panels fam10h_panels(Sizes blocks) {
    const i64 a_bytes = bytes_of(blocks.m, blocks.k), b_bytes = bytes_of(blocks.n, blocks.k),
              work_bytes = bytes_of(2 * FAM10H.n, blocks.k);
    void* block = vorn_serv_allocate(a_bytes + work_bytes + b_bytes + 21760, LINES);
    if (!block)
        return {};
    char *a = align_up(block, PAGE), *behind_a = align_up(a + a_bytes, LINES);
    return {block, a_bytes ? a : nullptr,
            b_bytes ? align_up(behind_a + work_bytes + 768, PAGE) : nullptr,
            work_bytes ? behind_a + 256 : nullptr};
}

} // namespace

#define VORN_BLOCKING(name, blocks_of, unit)                                                       \
    void name(const i64* m, const i64* n, const i64* k, i64* m_block, i64* n_block, i64* k_block,  \
              i64* m_r, i64* n_r, i64* k_r) {                                                      \
        const Sizes blocks = blocks_of({*m, *n, *k});                                              \
        choose(*m_block, blocks.m), choose(*n_block, blocks.n), choose(*k_block, blocks.k);        \
        *m_r = unit.m, *n_r = unit.n, *k_r = unit.k;                                               \
    }

#define VORN_ALLOC(name, panels_of)                                                                \
    void name(const i64* m_block, const i64* n_block, const i64* k_block, void** block,            \
              double** a_panel, double** b_panel, double** work_panel) {                           \
        const Panels panels = panels_of({*m_block, *n_block, *k_block});                           \
        *block = panels.block;                                                                     \
        *a_panel = reinterpret_cast<double*>(panels.a);                                            \
        *b_panel = reinterpret_cast<double*>(panels.b);                                            \
        *work_panel = reinterpret_cast<double*>(panels.work);                                      \
    }

VORN_BLOCKING(narrow::plain_blocking, plain_blocks, PLAIN)
VORN_BLOCKING(vorn_blas_generic_dgemm_zen_blocking, zen_blocks, ZEN)
VORN_BLOCKING(vorn_blas_generic_dgemm_fam10h_blocking, fam10h_blocks, FAM10H)

VORN_ALLOC(narrow::plain_alloc, plain_panels)
VORN_ALLOC(vorn_blas_generic_dgemm_zen_alloc, zen_panels)
VORN_ALLOC(vorn_blas_generic_dgemm_fam10h_alloc, fam10h_panels)

void vorn_blas_generic_dgemm_zen_free(void* block) {
    vorn_serv_deallocate(block);
}
void vorn_blas_generic_dgemm_fam10h_free(void* block) {
    vorn_serv_deallocate(block);
}
void vorn_blas_repro_dgemm_zen_free(void* block) {
    vorn_serv_deallocate(block);
}
void vorn_blas_repro_dgemm_fam10h_free(void* block) {
    vorn_serv_deallocate(block);
}
