// The block sizes of an integer product, and the memory of its packed panels. The routines for the
// slots of a work record stand here for all code paths: the paths borrow them from each other.
#pragma once

#include "level3/int/records.h"

namespace vorn {

struct BlockLimits {
    i64 whole_k; // up to here k isn't cut
    i64 kb, mb, nb;
    // What the blocks are multiples of, beyond the register block.
    i64 kb_unit = 1, mb_unit = 1, nb_unit = 1;
};

using AllocPanels = std::int32_t(Work& work);
using SizePanels = i64(const Work& work);
using PlacePanels = std::int32_t(void* memory, Work& work);
using ReleasePanels = void(Work& work);

struct PanelMemory {
    // The bytes between an aligned address and a panel. They keep A and B in different cache sets.
    i64 a_pad = 1664, b_pad = 768;
    AllocPanels* alloc;
    ReleasePanels* release;
    // For buffer scheme 2:
    AllocPanels* alloc_sized;
    SizePanels* size_query;
    PlacePanels* place;
};

// The body of every path's `init_copy`.
void init_work(const BlockLimits& limits, const PanelMemory& memory, const Matrix& a,
               const Matrix& b, const Blocking& blocking, Work& work);

} // namespace vorn

// For the modes 1 to 4. Without memory `buffer` stays null. The first serves all paths but 6.
vorn::AllocPanels vorn_blas_avx512_gemm_s8u8s32_work_alloc,
    vorn_blas_avx512_zep_gemm_s8u8s32_work_alloc;

// They also take a record that has no buffer.
vorn::ReleasePanels vorn_blas_avx512_gemm_s8u8s32_work_free,
    vorn_blas_avx512_zep_gemm_s8u8s32_work_free, vorn_blas_avx2_gemm_s8u8s32_work_free,
    vorn_blas_avx_gemm_s8u8s32_pack_release, vorn_blas_sse42_gemm_s8u8s32_pack_release;

// Buffer scheme 2, which no product asks for: the panels of the modes 1 to 5 are placed in a block
// of the queried size, which must begin at a multiple of 128. A single panel (modes 1 and 2) has no
// sums; its block is `shared`, and begins with this record. Mode 3 has no memory at all.
struct vorn_gemm_panel_header {
    vorn::i64 distance; // from here to the panel, in elements
    vorn::i64 mb = 0, nb = 0, kb = 0, marks[2] = {0, -1};
};

vorn::SizePanels vorn_blas_gemm_s8u8s32_pack_size, vorn_blas_avx512_zep_gemm_s8u8s32_work_size;
// They write only the header's first word.
vorn::PlacePanels vorn_blas_gemm_s8u8s32_pack_place, vorn_blas_avx512_zep_gemm_s8u8s32_work_place,
    vorn_blas_avx512_gemm_s16s16s32_ws_carve, vorn_blas_avx512_zep_gemm_s16s16s32_ws_carve;
vorn::AllocPanels vorn_blas_avx_gemm_s8u8s32_pack_alloc_sized,
    vorn_blas_sse42_gemm_s8u8s32_pack_alloc_sized,
    vorn_blas_avx512_zep_gemm_s8u8s32_work_alloc_shared;
