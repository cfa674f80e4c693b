// The cache blocks of a packed operation, and the routines that place its panels in a buffer.
#pragma once

#include "level3/wide/paths.h"
#include "service/buffer_cache.h"

#include <algorithm>

namespace vorn::wide {

// For a solve, the k block is made of whole strips of the triangle: on the left those of A, on the
// right those of B.
enum class Form { gemm, trsm_left, trsm_right };

constexpr i64 PAGE = 4096, HUGE_PAGE = 2 << 20, HEADER_ROOM = 2 * PAGE;
constexpr int BUFFER_ALIGNMENT = 128;

// Without data yet.
inline Matrix describe_panel(i64 depth, i64 lines, i64 strip, i64 granule) {
    const i64 rounded = round_up(depth, granule);
    return {.rows = depth,
            .cols = lines,
            .ld = strip * rounded,
            .granule = granule,
            .stride = strip,
            .rows_total = rounded,
            .elem_size = sizeof(double),
            .flags = Matrix::packed,
            .addr = vorn_l3_addr_panel};
}

template <class Path>
i64 k_block(Form form, i64 k, const Blocking& blocking) {
    const i64 half = form == Form::gemm ? (k + 1) / 2 : k / 2;
    const i64 block = k <= Path::k_whole      ? std::max<i64>(round_up(k, blocking.k_granule), 128)
                      : k < 2 * Path::k_block ? round_up(half, blocking.k_granule)
                                              : Path::k_block;
    return form == Form::gemm
               ? block
               : round_up(block, form == Form::trsm_left ? blocking.m_r : blocking.n_r);
}

// For the product of `a` and `b`, whichever of the caller's matrices these are.
template <class Path>
Plan plan(Form form, const Matrix& a, const Matrix& b, const Blocking& blocking) {
    const auto block = [](i64 lines, i64 strip, i64 cap) {
        return round_up(std::min(std::max(lines, strip), cap), strip);
    };
    const i64 kb = k_block<Path>(form, a.cols, blocking);
    const i64 n_cap = a.cols >= 48 ? Path::n_cap : form == Form::gemm ? 24 : kb;
    const i64 mb = block(a.rows, blocking.m_r, Path::m_cap),
              nb = block(b.cols, blocking.n_r, n_cap);
    const bool sized = form == Form::gemm && blocking.buffer_scheme == Blocking::sized_and_placed;
    return {.a_panel = describe_panel(kb, mb, blocking.m_r, blocking.k_granule),
            .b_panel = describe_panel(kb, nb, blocking.n_r, blocking.k_granule),
            .layout = blocking.copy_mode == Blocking::a_is_packed ? Plan::b_only : Plan::both,
            .m_block = mb,
            .n_block = nb,
            .k_block = kb,
            .a_offset = Path::a_offset,
            .a_align = HUGE_PAGE,
            .b_offset = Path::b_offset,
            .b_align = PAGE,
            .copies = 1,
            .allocate = sized ? Path::buffer_alloc_sized : Path::buffer_alloc,
            .size = sized ? Path::buffer_size : nullptr,
            .attach = sized ? Path::buffer_attach : nullptr,
            .release = Path::buffer_release};
}

inline i64 a_bytes(const Plan& plan) {
    return plan.m_block * plan.k_block * i64(sizeof(double));
}
inline i64 b_bytes(const Plan& plan) {
    return plan.n_block * plan.k_block * i64(sizeof(double));
}

// For the plan's number of panels of `bytes` each, offset included.
inline i64 bytes_of_copies(const Plan& plan, i64 bytes) {
    return (bytes + 2 * PAGE) * plan.copies + 2 * HUGE_PAGE;
}

// The plain scheme. The offsets keep the two panels out of each other's cache sets.
template <class Path>
std::int32_t buffer_alloc(Plan& plan) {
    const auto obtain = [&](i64 bytes) {
        return plan.buffer = vorn_serv_allocate(bytes, BUFFER_ALIGNMENT);
    };
    const i64 a_room = a_bytes(plan) + Path::a_offset + 2 * HUGE_PAGE;
    const i64 b_room = b_bytes(plan) + Path::b_offset + 2 * PAGE;
    switch (plan.layout) {
    case Plan::a_only:
        if (obtain(a_room))
            plan.a_panel.data = align_up(plan.buffer, HUGE_PAGE) + Path::a_offset;
        return 0;
    case Plan::b_only:
        if (obtain(b_room))
            plan.b_panel.data = align_up(plan.buffer, PAGE) + Path::b_offset;
        return 0;
    case Plan::both:
        if (obtain(a_room + b_room)) {
            const auto [b_boundary, a_boundary] =
                Path::b_on_huge_page ? std::pair{HUGE_PAGE, PAGE} : std::pair{PAGE, HUGE_PAGE};
            char* b = align_up(plan.buffer, b_boundary) + Path::b_offset;
            plan.b_panel.data = b;
            plan.a_panel.data = align_up(b + b_bytes(plan), a_boundary) + Path::a_offset;
        }
        return 0;
    case Plan::copies_of_b:
        if (obtain(bytes_of_copies(plan, b_bytes(plan) + Path::b_offset)))
            plan.b_panel.data = align_up(plan.buffer, HUGE_PAGE);
        return 0;
    default:
        return 1;
    }
}

// What each routine of the sized scheme notes first; false for an unknown layout. That scheme has
// no buffer for both panels.
inline bool note_layout(Plan& plan) {
    if (plan.layout == Plan::both)
        plan.a_panel.data = plan.b_panel.data = nullptr;
    else if (plan.layout == Plan::copies_of_b)
        plan.b_align = PAGE;
    else if (plan.layout == Plan::copies_of_a)
        plan.a_align = PAGE;
    return plan.layout >= Plan::a_only && plan.layout <= Plan::copies_of_a;
}

inline bool holds_a(const Plan& plan) {
    return plan.layout == Plan::a_only || plan.layout == Plan::copies_of_a;
}
inline bool has_header(const Plan& plan) {
    return plan.layout == Plan::a_only || plan.layout == Plan::b_only;
}

template <class Path>
i64 buffer_size(Plan& plan) {
    if (!note_layout(plan) || plan.layout == Plan::both)
        return 0;
    const i64 bytes =
        holds_a(plan) ? a_bytes(plan) + Path::a_offset : b_bytes(plan) + Path::b_offset;
    return (has_header(plan) ? bytes + 3 * HUGE_PAGE : bytes_of_copies(plan, bytes)) +
           BUFFER_ALIGNMENT;
}

template <class Path>
std::int32_t buffer_attach(void* block, Plan& plan) {
    char* front = align_up(block, BUFFER_ALIGNMENT);
    plan.buffer = front;
    if (!note_layout(plan))
        return 1;
    Matrix& panel = holds_a(plan) ? plan.a_panel : plan.b_panel;
    if (has_header(plan)) {
        char* data = align_up(front + HEADER_ROOM, HUGE_PAGE) +
                     (holds_a(plan) ? Path::a_offset : Path::b_offset);
        panel.data = data;
        plan.pack_header = static_cast<vorn_pack_header*>(plan.buffer);
        plan.pack_header->panel_distance = (data - front) / i64(sizeof(double));
    } else if (plan.layout != Plan::both) {
        panel.data = align_up(front, HUGE_PAGE);
    }
    return 0;
}

template <class Path>
std::int32_t buffer_alloc_sized(Plan& plan) {
    const i64 bytes = plan.size(plan);
    if (!note_layout(plan))
        return 1;
    if (plan.layout == Plan::both || !(plan.buffer = vorn_serv_allocate(bytes, BUFFER_ALIGNMENT)))
        return 0;
    plan.attach(plan.buffer, plan);
    if (has_header(plan)) {
        vorn_pack_header& header = *plan.pack_header;
        header.m_block = plan.m_block;
        header.n_block = plan.n_block;
        header.k_block = plan.k_block;
        header.marks[0] = 0;
        header.marks[1] = -1;
        header.format = Path::pack_format;
    }
    return 0;
}

inline void buffer_release(Plan& plan) {
    vorn_serv_deallocate(plan.buffer);
    plan.buffer = nullptr;
}

} // namespace vorn::wide
