// What the framework's templates know of each wide code path: its numbers and its routines.
//
//     lanes, m_r, n_r       a vector, and the register block of the packed kernels
//     unpacked_m_r, _n_r    what the blocking record says in the unpacked mode; nothing reads it
//     k_whole, k_block      a plan takes up to k_whole steps at once, halves fewer than
//                           2 * k_block, and cuts more into blocks of k_block
//     m_cap, n_cap          its largest blocks, before they are rounded up to whole strips
//     a_offset, b_offset    the bytes between a panel and the boundary before it
//     b_on_huge_page        in a buffer for both, B's boundary is the large one; otherwise A's is
//     pack_format           for the header of a buffer
//     unpacked_cuts         the blocks of the unpacked road, by whether A and B are transposed
#pragma once

#include "kernels/dgemm/wide/routines.h"
#include "kernels/triangular/small_routines.h"
#include "level3/wide/road.h"
#include "level3/wide/routines.h"
#include "level3/wide/structured_routines.h"

namespace vorn::wide {

// A dimension is cut into blocks, but a rest of up to `whole` stays in one piece.
struct Cut {
    i64 block, whole;
};
struct Cuts {
    Cut k, n;
};
constexpr Cut UNPACKED_M_CUT{4032, 6048};

struct Path7 {
    static constexpr i64 lanes = 8, m_r = 24, n_r = 8, unpacked_m_r = 8, unpacked_n_r = 6;
    static constexpr i64 k_whole = 384, k_block = 384, m_cap = 4992, n_cap = 192;
    static constexpr i64 a_offset = 1664, b_offset = 768, pack_format = 2;
    static constexpr bool b_on_huge_page = false;
    static constexpr Cuts unpacked_cuts[2][2] = {
        {{{384, 384}, {64, 96}}, {{384, 384}, {64, 96}}},
        {{{192, 192}, {384, 576}}, {{192, 192}, {384, 576}}}};

    static constexpr auto road = road_on_path_7;
    static constexpr auto init_blocking = vorn_blas_avx512_dgemm_init_blocking;
    static constexpr auto blocking_finish = vorn_blas_avx512_dgemm_blocking_finish;
    static constexpr auto init_desc = vorn_blas_avx512_l3_init_desc;
    static constexpr auto block_plan = vorn_blas_avx512_l3_block_plan;
    static constexpr auto block_plan_trsm = vorn_blas_avx512_l3_block_plan_trsm;
    static constexpr auto buffer_alloc = vorn_blas_avx512_l3_buffer_alloc;
    static constexpr auto buffer_alloc_sized = vorn_blas_avx512_l3_buffer_alloc_sized;
    static constexpr auto buffer_size = vorn_blas_avx512_l3_buffer_size;
    static constexpr auto buffer_attach = vorn_blas_avx512_l3_buffer_attach;
    static constexpr auto buffer_release = vorn_blas_avx512_l3_buffer_release;
    static constexpr auto scale_c = vorn_blas_avx512_l3_scale_c;
    static constexpr auto bind_copyan = vorn_blas_avx512_dgemm_bind_copyan;
    static constexpr auto bind_copyat = vorn_blas_avx512_dgemm_bind_copyat;
    static constexpr auto bind_copybn = vorn_blas_avx512_dgemm_bind_copybn;
    static constexpr auto bind_copybt = vorn_blas_avx512_dgemm_bind_copybt;
    static constexpr auto kernel_call = vorn_blas_avx512_dgemm_kernel_call;
    static constexpr auto strict_kernel_call = vorn_blas_avx512_dgemm_kernel_call;
    static constexpr auto compute = vorn_blas_avx512_dgemm_compute;
    static constexpr auto compute_prepacked = vorn_blas_avx512_dgemm_compute_prepacked;
    static constexpr auto unpacked = vorn_blas_avx512_dgemm_unpacked;
    static constexpr auto l3_small = vorn_blas_avx512_l3_small;
    static constexpr auto dgemm_small = vorn_blas_avx512_dgemm_small;
    static constexpr auto dsymm_small = vorn_blas_avx512_dsymm_small;
    static constexpr auto dsyrk_small = vorn_blas_avx512_dsyrk_small;
    static constexpr auto dsyr2k_small = vorn_blas_avx512_dsyr2k_small;
    static constexpr auto dtrmm_small = vorn_blas_avx512_dtrmm_small;
    static constexpr auto dtrsm_small = vorn_blas_avx512_dtrsm_small;
    static constexpr auto dgemmt_small = vorn_blas_avx512_dgemmt_small;
    static constexpr auto tn_dot = vorn_blas_avx512_dgemm_tn_dot;
    static constexpr auto nn_n2 = vorn_blas_avx512_dgemm_nn_n2;
    static constexpr auto& unpacked_kernels = vorn_blas_avx512_dgemm_unpacked_kernels;
    static constexpr auto& structured = structured_on_path_7;
};

struct Path6 {
    static constexpr i64 lanes = 8, m_r = 8, n_r = 28, unpacked_m_r = 24, unpacked_n_r = 8;
    static constexpr i64 k_whole = 336, k_block = 336, m_cap = 4992, n_cap = 112;
    static constexpr i64 a_offset = 128, b_offset = 128, pack_format = 3;
    static constexpr bool b_on_huge_page = true;
    static constexpr Cuts unpacked_cuts[2][2] = {{{{128, 128}, {64, 96}}, {{96, 96}, {64, 96}}},
                                                 {{{192, 192}, {96, 144}}, {{96, 96}, {96, 144}}}};

    static constexpr auto road = road_on_path_6;
    static constexpr auto init_blocking = vorn_blas_avx512_zep_dgemm_init_blocking;
    static constexpr auto blocking_finish = vorn_blas_avx512_zep_dgemm_blocking_finish;
    static constexpr auto init_desc = vorn_blas_avx512_zep_l3_init_desc;
    static constexpr auto block_plan = vorn_blas_avx512_zep_l3_block_plan;
    static constexpr auto block_plan_trsm = vorn_blas_avx512_zep_l3_block_plan_trsm;
    static constexpr auto buffer_alloc = vorn_blas_avx512_zep_l3_buffer_alloc;
    static constexpr auto buffer_alloc_sized = vorn_blas_avx512_zep_l3_buffer_alloc_sized;
    static constexpr auto buffer_size = vorn_blas_avx512_zep_l3_buffer_size;
    static constexpr auto buffer_attach = vorn_blas_avx512_zep_l3_buffer_attach;
    static constexpr auto buffer_release = vorn_blas_avx512_zep_l3_buffer_release;
    static constexpr auto scale_c = vorn_blas_avx512_zep_l3_scale_c;
    static constexpr auto bind_copyan = vorn_blas_avx512_zep_dgemm_bind_copyan;
    static constexpr auto bind_copyat = vorn_blas_avx512_zep_dgemm_bind_copyat;
    static constexpr auto bind_copybn = vorn_blas_avx512_zep_dgemm_bind_copybn;
    static constexpr auto bind_copybt = vorn_blas_avx512_zep_dgemm_bind_copybt;
    static constexpr auto kernel_call = vorn_blas_avx512_zep_dgemm_kernel_call;
    static constexpr auto strict_kernel_call = vorn_blas_avx512_zep_dgemm_kernel_call;
    static constexpr auto compute = vorn_blas_avx512_zep_dgemm_compute;
    static constexpr auto compute_prepacked = vorn_blas_avx512_zep_dgemm_compute_prepacked;
    static constexpr auto unpacked = vorn_blas_avx512_zep_dgemm_unpacked;
    static constexpr auto l3_small = vorn_blas_avx512_zep_l3_small;
    static constexpr auto dgemm_small = vorn_blas_avx512_zep_dgemm_small;
    static constexpr auto dsymm_small = vorn_blas_avx512_zep_dsymm_small;
    static constexpr auto dsyrk_small = vorn_blas_avx512_zep_dsyrk_small;
    static constexpr auto dsyr2k_small = vorn_blas_avx512_zep_dsyr2k_small;
    static constexpr auto dtrmm_small = vorn_blas_avx512_zep_dtrmm_small;
    static constexpr auto dtrsm_small = vorn_blas_avx512_zep_dtrsm_small;
    static constexpr auto dgemmt_small = vorn_blas_avx512_zep_dgemmt_small;
    static constexpr auto tn_dot = vorn_blas_avx512_zep_dgemm_tn_dot;
    static constexpr auto nn_n2 = vorn_blas_avx512_zep_dgemm_nn_n2;
    static constexpr auto& unpacked_kernels = vorn_blas_avx512_zep_dgemm_unpacked_kernels;
    static constexpr auto& structured = structured_on_path_6;
};

struct Path5 {
    static constexpr i64 lanes = 4, m_r = 12, n_r = 4, unpacked_m_r = 8, unpacked_n_r = 6;
    static constexpr i64 k_whole = 256, k_block = 192, m_cap = 5000, n_cap = 192;
    static constexpr i64 a_offset = 1664, b_offset = 768, pack_format = 1;
    static constexpr bool b_on_huge_page = false;
    static constexpr Cuts unpacked_cuts[2][2] = {{{{256, 256}, {48, 72}}, {{96, 96}, {48, 72}}},
                                                 {{{192, 192}, {96, 144}}, {{96, 96}, {96, 144}}}};

    static constexpr auto road = road_on_path_5;
    static constexpr auto init_blocking = vorn_blas_avx2_dgemm_init_blocking;
    static constexpr auto blocking_finish = vorn_blas_avx2_dgemm_blocking_finish;
    static constexpr auto init_desc = vorn_blas_avx2_l3_init_desc;
    static constexpr auto block_plan = vorn_blas_avx2_l3_init_workspace;
    static constexpr auto block_plan_trsm = vorn_blas_avx2_l3_init_workspace_trsm;
    static constexpr auto buffer_alloc = vorn_blas_avx2_l3_buffer_alloc;
    static constexpr auto buffer_alloc_sized = vorn_blas_avx2_l3_workspace_alloc_placed;
    static constexpr auto buffer_size = vorn_blas_avx2_l3_buffer_size;
    static constexpr auto buffer_attach = vorn_blas_avx2_l3_buffer_attach;
    static constexpr auto buffer_release = vorn_blas_avx2_l3_workspace_free;
    static constexpr auto scale_c = vorn_blas_avx2_l3_scale_c_callback;
    static constexpr auto bind_copyan = vorn_blas_avx2_dgemm_bind_copyan;
    static constexpr auto bind_copyat = vorn_blas_avx2_dgemm_bind_copyat;
    static constexpr auto bind_copybn = vorn_blas_avx2_dgemm_bind_copybn;
    static constexpr auto bind_copybt = vorn_blas_avx2_dgemm_bind_copybt;
    static constexpr auto kernel_call = vorn_blas_avx2_dgemm_kernel_cb;
    static constexpr auto strict_kernel_call = vorn_blas_avx2_dgemm_kernel_cb_strict;
    static constexpr auto compute = vorn_blas_avx2_dgemm_kernel_callback;
    static constexpr auto compute_prepacked = vorn_blas_avx2_dgemm_kernel_callback_prepacked;
    static constexpr auto unpacked = vorn_blas_avx2_dgemm_unpacked;
    static constexpr auto l3_small = vorn_blas_avx2_l3_small;
    static constexpr auto dgemm_small = vorn_blas_avx2_dgemm_small;
    static constexpr auto dsymm_small = vorn_blas_avx2_dsymm_small;
    static constexpr auto dsyrk_small = vorn_blas_avx2_dsyrk_small;
    static constexpr auto dsyr2k_small = vorn_blas_avx2_dsyr2k_small;
    static constexpr auto dtrmm_small = vorn_blas_avx2_dtrmm_small;
    static constexpr auto dtrsm_small = vorn_blas_avx2_dtrsm_small;
    static constexpr auto dgemmt_small = vorn_blas_avx2_dgemmt_small;
    static constexpr auto nn_m6k6_b0 = vorn_blas_avx2_dgemm_nn_m6k6_b0;
    static constexpr auto nn_m6k6_bx = vorn_blas_avx2_dgemm_nn_m6k6_bx;
    static constexpr auto& unpacked_kernels = vorn_blas_avx2_dgemm_unpacked_kernels;
    static constexpr auto& structured = structured_on_path_5;
};

} // namespace vorn::wide
