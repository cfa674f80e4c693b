#include "level3/narrow/slots.h"
#include "service/buffer_cache.h"

#include <algorithm>
#include <initializer_list>

using namespace vorn;
using namespace vorn::narrow;

namespace {

using Desc = vorn_dgemm_block_desc;

constexpr i64 PAGE = 4096;

bool is_one_of(std::int32_t value, std::initializer_list<std::int32_t> values) {
    return std::ranges::count(values, value) > 0;
}

// Each buffer has `slack` bytes behind its data.
std::int32_t plan(i64 slack, std::int32_t wanted, std::int32_t mode, i64 m, i64 n, i64 k,
                  Desc& desc) {
    using namespace command;
    if (!is_one_of(mode, {size_mode::CLIPPED, size_mode::WHOLE}) || wanted < ALL || wanted > WORK)
        return 1;
    const auto extent = [mode](i64 size, i64 block, i64 unit) {
        return round_up(mode == size_mode::CLIPPED ? std::min(size, block) : block, unit);
    };
    const i64 depth = extent(k, desc.k_block, desc.k_r);
    const auto layout = [&](i64 lines, i64 strip, i64 align_log2) {
        return BufferLayout{strip * depth, lines * depth * i64(sizeof(double)) + slack, align_log2};
    };
    if (is_one_of(wanted, {ALL, A, A_AND_B, A_AND_WORK}))
        desc.a_layout = layout(extent(m, desc.m_block, desc.m_r), desc.m_r, 12);
    if (is_one_of(wanted, {ALL, B, A_AND_B, B_AND_WORK}))
        desc.b_layout = layout(extent(n, desc.n_block, desc.n_r), desc.n_r, 12);
    if (is_one_of(wanted, {ALL, B_AND_WORK, A_AND_WORK, WORK}))
        desc.work_layout = layout(desc.work_slivers * desc.n_r, desc.n_r, 7);
    return 0;
}

// A buffer begins `offset` bytes behind its boundary, and `gap` of its boundaries stay free behind
// it.
struct Place {
    double* Desc::*panel;
    BufferLayout Desc::*layout;
    i64 offset = 0, gap = 0;
};

constexpr Place A{&Desc::a_panel, &Desc::a_layout}, B{&Desc::b_panel, &Desc::b_layout},
    WORK{&Desc::work_panel, &Desc::work_layout};

// So that the fronts of A and B don't fall into the same sets of the cache.
constexpr Place SHIFTED_A{A.panel, A.layout, 1664}, SHIFTED_B{B.panel, B.layout, 768},
    SPACED_WORK{WORK.panel, WORK.layout, 0, 2};

struct Placement {
    std::int32_t command;
    std::initializer_list<Place> places; // in the order of their addresses
};

const std::initializer_list<Placement> ON_BOUNDARIES = {{command::ALL, {A, WORK, B}},
                                                        {command::A, {A}},
                                                        {command::B, {B}},
                                                        {command::B_AND_WORK, {WORK, B}},
                                                        {command::A_AND_WORK, {A, WORK}},
                                                        {command::WORK, {WORK}}};

const std::initializer_list<Placement> SHIFTED = {{command::ALL, {SHIFTED_B, SHIFTED_A, WORK}},
                                                  {command::A, {SHIFTED_A}},
                                                  {command::B, {SHIFTED_B}},
                                                  {command::B_AND_WORK, {SPACED_WORK, SHIFTED_B}},
                                                  {command::A_AND_WORK, {SHIFTED_A, WORK}},
                                                  {command::WORK, {WORK}}};

std::int32_t allocate(std::initializer_list<Placement> table, std::int32_t wanted, void*& block,
                      Desc& desc) {
    block = nullptr;
    const auto row = std::ranges::find(table, wanted, &Placement::command);
    if (row == table.end())
        return 1;
    i64 bytes = 0;
    for (const Place& place : row->places) {
        const BufferLayout& layout = desc.*place.layout;
        bytes += layout.bytes + (i64(2) << layout.align_log2) + place.offset;
    }
    block = vorn_serv_allocate(bytes, 128);
    if (!block)
        return 0;
    void* free = block;
    for (const Place& place : row->places) {
        const BufferLayout& layout = desc.*place.layout;
        char* start = align_up(free, i64(1) << layout.align_log2) + place.offset;
        desc.*place.panel = reinterpret_cast<double*>(start);
        free = start + layout.bytes + (place.gap << layout.align_log2);
    }
    return 0;
}

} // namespace

std::int32_t vorn_blas_avx_dgemm_buffer_sizes(std::int32_t command, std::int32_t mode, const i64* m,
                                              const i64* n, const i64* k, Desc* desc) {
    return plan(512, command, mode, *m, *n, *k, *desc);
}

std::int32_t vorn_blas_ssse3_dgemm_workspace_size(std::int32_t command, std::int32_t mode,
                                                  const i64* m, const i64* n, const i64* k,
                                                  Desc* desc) {
    return plan(4096, command, mode, *m, *n, *k, *desc);
}

std::int32_t vorn_blas_avx_dgemm_alloc_buffers(std::int32_t wanted, void** block, Desc* desc) {
    const std::int32_t status = allocate(SHIFTED, wanted, *block, *desc);
    // The kernels prefetch the next strip of A, which does nothing for a page that isn't mapped.
    if (wanted == command::ALL && *block)
        for (i64 page = 0; page < desc->a_layout.bytes / PAGE; ++page)
            reinterpret_cast<char*>(desc->a_panel)[page * PAGE] = 0;
    return status;
}

std::int32_t vorn_blas_sse42_dgemm_alloc_buffers(std::int32_t command, void** block, Desc* desc) {
    return allocate(ON_BOUNDARIES, command, *block, *desc);
}

std::int32_t vorn_blas_ssse3_dgemm_workspace_alloc(std::int32_t command, void** block, Desc* desc) {
    return allocate(ON_BOUNDARIES, command, *block, *desc);
}
