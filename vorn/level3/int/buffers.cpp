#include "level3/int/buffers.h"

#include "service/buffer_cache.h"

#include <algorithm>
#include <utility>

using namespace vorn;

namespace {

constexpr i64 PAGE = 4096, LARGE_PAGE = 2 << 20, SUM_SIZE = sizeof(std::int32_t);
constexpr int BUFFER_ALIGNMENT = 128;

// Two blocks of half the depth are better than a full one and a sliver.
i64 depth_of_block(i64 k, const BlockLimits& limits) {
    return k <= limits.whole_k ? std::max<i64>(k, 128) : std::min(ceil_div(k, 2), limits.kb);
}

i64 lines_of_block(i64 count, i64 register_block, i64 limit) {
    return round_up(std::min(std::max(count, register_block), limit), register_block);
}

Matrix describe_panel(const Matrix& operand, i64 depth, i64 lines, i64 strip,
                      const Blocking& blocking) {
    const i64 padded_depth = round_up(depth, blocking.k_granule);
    return {.rows = depth,
            .cols = lines,
            .ld = strip * padded_depth,
            .granule = blocking.k_granule,
            .stride = strip,
            .rows_total = padded_depth,
            .elem_size = blocking.wide16_flag ? 2 : operand.elem_size,
            .flags = Matrix::packed,
            .addr = vorn_l3_addr_panel,
            .offset = operand.offset,
            .offset_at = operand.offset_at};
}

// One of a record's two panels.
struct Extent {
    i64 pad, bytes, sum_bytes;
    i64 bytes_of_copies; // of `copies` padded panels
};

Extent extent_of(const Work& work, bool of_a) {
    const i64 lines = of_a ? work.mb : work.nb, pad = of_a ? work.a_pad : work.b_pad;
    const i64 size = (of_a ? work.a_panel : work.b_panel).elem_size;
    return {pad, work.kb * lines * size, lines * SUM_SIZE,
            (work.kb * lines + pad) * work.copies * size};
}

std::int32_t* sums_behind(void* data, i64 bytes) {
    return reinterpret_cast<std::int32_t*>(align_up(static_cast<char*>(data) + bytes, PAGE));
}

void place_one(Matrix& panel, const Extent& extent, void* memory, i64 boundary) {
    panel.data = align_up(memory, boundary) + extent.pad;
    panel.sums = sums_behind(panel.data, extent.bytes);
}

void place_copies(Matrix& panel, const Extent& extent, void* memory) {
    panel.data = align_up(memory, LARGE_PAGE);
    panel.sums = sums_behind(panel.data, extent.bytes_of_copies);
}

// The boundaries are those of B and A when they share a buffer. Every boundary is given twice its
// size.
std::int32_t alloc_panels(Work& work, i64 b_boundary, i64 a_boundary) {
    const Extent a = extent_of(work, true), b = extent_of(work, false);
    const i64 for_a = a.pad + a.bytes + a.sum_bytes + 2 * (LARGE_PAGE + PAGE);
    const i64 for_b = b.pad + b.bytes + b.sum_bytes + 4 * PAGE;
    const auto allocate = [&](i64 bytes) {
        return work.buffer = vorn_serv_allocate(bytes, BUFFER_ALIGNMENT);
    };
    switch (work.buffer_mode) {
    case Work::a_only:
        if (allocate(for_a))
            place_one(work.a_panel, a, work.buffer, LARGE_PAGE);
        return 0;
    case Work::b_only:
        if (allocate(for_b))
            place_one(work.b_panel, b, work.buffer, PAGE);
        return 0;
    case Work::both:
        if (allocate(for_a + for_b)) {
            char* b_data = align_up(work.buffer, b_boundary) + b.pad;
            place_one(work.a_panel, a, b_data + b.bytes, a_boundary);
            work.b_panel.data = b_data;
            work.b_panel.sums = sums_behind(work.a_panel.sums, a.sum_bytes);
        }
        return 0;
    case Work::b_copies:
        if (allocate(for_b * work.copies + 2 * LARGE_PAGE))
            place_copies(work.b_panel, b, work.buffer);
        return 0;
    default:
        return 1;
    }
}

// Buffer scheme 2.

constexpr i64 HEADER_ROOM = 2 * PAGE;

bool is_single(const Work& work) {
    return work.buffer_mode == Work::a_only || work.buffer_mode == Work::b_only;
}
bool has_copies(const Work& work) {
    return work.buffer_mode == Work::a_copies || work.buffer_mode == Work::b_copies;
}
bool is_for_a(const Work& work) {
    return work.buffer_mode == Work::a_only || work.buffer_mode == Work::a_copies;
}

i64 size_panels(const Work& work) {
    const Extent extent = extent_of(work, is_for_a(work));
    if (is_single(work))
        return HEADER_ROOM + LARGE_PAGE + extent.pad + extent.bytes;
    if (has_copies(work))
        return LARGE_PAGE + extent.bytes_of_copies + PAGE + extent.sum_bytes * work.copies;
    return 0;
}

std::int32_t place_panels(void* memory, Work& work) {
    work.buffer = align_up(memory, BUFFER_ALIGNMENT);
    const Extent extent = extent_of(work, is_for_a(work));
    Matrix& panel = is_for_a(work) ? work.a_panel : work.b_panel;
    if (is_single(work)) {
        char* start = static_cast<char*>(memory);
        char* data = align_up(start + HEADER_ROOM, LARGE_PAGE) + extent.pad;
        panel.data = data;
        work.shared = memory;
        static_cast<vorn_gemm_panel_header*>(memory)->distance = (data - start) / panel.elem_size;
    } else if (has_copies(work)) {
        (is_for_a(work) ? work.big_align : work.small_align) = PAGE;
        place_copies(panel, extent, memory);
    } else if (work.buffer_mode == Work::both) {
        work.a_panel.data = work.b_panel.data = nullptr;
    } else {
        return 1;
    }
    return 0;
}

std::int32_t alloc_sized(Work& work) {
    if (!is_single(work) && !has_copies(work))
        return work.place(nullptr, work);
    if (void* memory = vorn_serv_allocate(work.size_query(work), BUFFER_ALIGNMENT)) {
        work.place(memory, work);
        if (is_single(work)) {
            auto& header = *static_cast<vorn_gemm_panel_header*>(work.shared);
            header = {header.distance, work.mb, work.nb, work.kb};
        }
    }
    return 0;
}

void release_panels(Work& work) {
    vorn_serv_deallocate(std::exchange(work.buffer, nullptr));
}

} // namespace

void vorn::init_work(const BlockLimits& limits, const PanelMemory& memory, const Matrix& a,
                     const Matrix& b, const Blocking& blocking, Work& work) {
    const i64 k = a.cols, most_columns = k < 48 ? 24 : limits.nb;
    const i64 kb =
        round_up(round_up(depth_of_block(k, limits), blocking.k_granule), limits.kb_unit);
    const i64 mb = round_up(lines_of_block(a.rows, blocking.m_r, limits.mb), limits.mb_unit);
    const i64 nb = round_up(lines_of_block(b.cols, blocking.n_r, most_columns), limits.nb_unit);
    const bool sized = blocking.buffer_scheme == Blocking::sized_and_placed;
    work = {.a_panel = describe_panel(a, kb, mb, blocking.m_r, blocking),
            .b_panel = describe_panel(b, kb, nb, blocking.n_r, blocking),
            .buffer_mode = blocking.copy_mode == Blocking::a_is_packed ? Work::b_only : Work::both,
            .mb = mb,
            .nb = nb,
            .kb = kb,
            .a_pad = memory.a_pad,
            .big_align = LARGE_PAGE,
            .b_pad = memory.b_pad,
            .small_align = PAGE,
            .copies = 1,
            .alloc = sized ? memory.alloc_sized : memory.alloc,
            .size_query = sized ? memory.size_query : nullptr,
            .place = sized ? memory.place : nullptr,
            .release = memory.release};
}

std::int32_t vorn_blas_avx512_gemm_s8u8s32_work_alloc(Work& work) {
    return alloc_panels(work, PAGE, LARGE_PAGE);
}
std::int32_t vorn_blas_avx512_zep_gemm_s8u8s32_work_alloc(Work& work) {
    return alloc_panels(work, LARGE_PAGE, PAGE);
}

void vorn_blas_avx512_gemm_s8u8s32_work_free(Work& work) {
    release_panels(work);
}
void vorn_blas_avx512_zep_gemm_s8u8s32_work_free(Work& work) {
    release_panels(work);
}
void vorn_blas_avx2_gemm_s8u8s32_work_free(Work& work) {
    release_panels(work);
}
void vorn_blas_avx_gemm_s8u8s32_pack_release(Work& work) {
    release_panels(work);
}
void vorn_blas_sse42_gemm_s8u8s32_pack_release(Work& work) {
    release_panels(work);
}

i64 vorn_blas_gemm_s8u8s32_pack_size(const Work& work) {
    return size_panels(work);
}
i64 vorn_blas_avx512_zep_gemm_s8u8s32_work_size(const Work& work) {
    return size_panels(work);
}

std::int32_t vorn_blas_gemm_s8u8s32_pack_place(void* memory, Work& work) {
    return place_panels(memory, work);
}
std::int32_t vorn_blas_avx512_zep_gemm_s8u8s32_work_place(void* memory, Work& work) {
    return place_panels(memory, work);
}
std::int32_t vorn_blas_avx512_gemm_s16s16s32_ws_carve(void* memory, Work& work) {
    return place_panels(memory, work);
}
std::int32_t vorn_blas_avx512_zep_gemm_s16s16s32_ws_carve(void* memory, Work& work) {
    return place_panels(memory, work);
}

std::int32_t vorn_blas_avx_gemm_s8u8s32_pack_alloc_sized(Work& work) {
    return alloc_sized(work);
}
std::int32_t vorn_blas_sse42_gemm_s8u8s32_pack_alloc_sized(Work& work) {
    return alloc_sized(work);
}
std::int32_t vorn_blas_avx512_zep_gemm_s8u8s32_work_alloc_shared(Work& work) {
    return alloc_sized(work);
}
