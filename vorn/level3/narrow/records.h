// What the blocked product of code paths 4, 3 and 2 knows of a processor (a row), and of one call
// (the descriptor). The slots are called in their order here.
#pragma once

#include "kernels/dgemm/narrow/routines.h"

struct vorn_dgemm_block_desc;

namespace vorn::narrow {

// The loop nests. Each code is a bit of a row's `code_mask`.
namespace strategy {
constexpr std::int32_t CHOOSE = 0;
constexpr std::int32_t PACK_B = 2;     // a block of B is packed once and serves all rows
constexpr std::int32_t B_IN_PLACE = 4; // the same loops, but only A is packed
constexpr std::int32_t KEEP_A = 128;   // a block of A is packed once and serves all columns
} // namespace strategy

// Which buffers are wanted.
namespace command {
constexpr std::int32_t ALL = 100, A = 101, B = 102, A_AND_B = 103, B_AND_WORK = 104,
                       A_AND_WORK = 105, WORK = 106;
} // namespace command

// For blocks no larger than the product, or for whole ones.
namespace size_mode {
constexpr std::int32_t CLIPPED = 107, WHOLE = 108;
} // namespace size_mode

// How a kernel finds B.
namespace kernel_mode {
constexpr std::int32_t PACKED = 2, IN_PLACE = 3;
} // namespace kernel_mode

// Sets the block sizes that are 0.
using BlockSizes = void(const i64* m, const i64* n, const i64* k, vorn_dgemm_block_desc* desc);

// Sets the layouts of the command's buffers. Gives 1 for an unknown command or mode, else 0.
using PlanBuffers = std::int32_t(std::int32_t command, std::int32_t mode, const i64* m,
                                 const i64* n, const i64* k, vorn_dgemm_block_desc* desc);

// Places them in one block of vorn_serv_allocate, which is the caller's to release. Gives 1 for an
// unknown command and for A_AND_B, else 0: only a null block tells that there was no memory.
using AllocBuffers = std::int32_t(std::int32_t command, void** block, vorn_dgemm_block_desc* desc);

// C := A * B for beta 0, else C += A * B, for any m. The other arguments are a SpacedKernel's.
using KernelCallback = void(const char* transa, const char* transb, const i64* m, const i64* n,
                            const i64* k, const double* alpha, const double* a, const i64* lda,
                            const double* b, const i64* ldb, const double* beta, double* c,
                            const i64* ldc, double* work, std::int32_t mode);

struct BufferLayout {
    i64 sliver_len; // doubles from one strip to the next
    i64 bytes;
    i64 align_log2;
};

} // namespace vorn::narrow

struct vorn_dgemm_block_row {
    vorn::i64 m_r, n_r, k_r;       // the register block, and the unit of the depth
    std::int32_t work_slivers;     // strips of B that the work panel holds
    vorn::i64 m_min, n_min, k_min; // below these nothing is packed
    std::int32_t code_mask;
    vorn::narrow::BlockSizes* block_sizes;
    vorn::narrow::PlanBuffers* plan_buffers;
    vorn::narrow::AllocBuffers* alloc_buffers;
    vorn::narrow::PanelCopy *copy_a_n, *copy_a_t, *copy_a_c, *copy_b_n, *copy_b_t, *copy_b_c;
    vorn::narrow::KernelCallback* kernel;
    // No real product calls these two.
    vorn::narrow::PlaneCopyOfA* pack_a;
    vorn::narrow::PlaneCopyOfB* pack_b_complex;
};

struct vorn_dgemm_block_desc : vorn_dgemm_block_row {
    std::int32_t record_index;           // of the row, in its path's table
    vorn::i64 m_block, n_block, k_block; // 0: not chosen yet
    double *a_panel, *b_panel, *work_panel;
    vorn::narrow::BufferLayout a_layout, b_layout, work_layout;
};
