// The records of the double-precision operations on code paths 7, 6 and 5, and the slots of their
// descriptor. All live on the stack of one call.
#pragma once

#include "level3/records.h"

// One operation as it was asked for.
struct vorn_dgemm_params {
    enum Op : std::int32_t {
        dgemm = 0,
        dsymm = 1,
        dsyrk = 3,
        dsyr2k = 5,
        dtrmm = 7,
        dtrsm = 8,
        dgemmt = 9,
        // DSYR2K's two products, one at a time. Only `fallback` knows them.
        dsyr2k_first = 12,
        dsyr2k_second = 13
    };

    const char *side = nullptr, *uplo = nullptr, *diag = nullptr;
    const char *transa = nullptr, *transb = nullptr;
    double alpha = 0, beta = 0; // a driver that has applied one to a matrix leaves 1 here
    // 0 is left, upper and unit, 1 the other; 2 where the operation has no such letter.
    std::int32_t side_code = 2, uplo_code = 2, diag_code = 2;
    std::int32_t transa_code = 0, transb_code = 0; // see transposition_code
    std::int32_t op = dgemm;
};

// The front of a buffer that holds one panel, for whoever the buffer is handed to.
struct vorn_pack_header {
    vorn::i64 panel_distance; // from here, in doubles
    vorn::i64 m_block, n_block, k_block;
    vorn::i64 unused[6];
    vorn::i64 marks[2]; // 0 and -1
    vorn::i64 also_unused[8];
    vorn::i64 format; // of the panel: each code path has its own
};

// The cache blocks of one operation, and the buffer into which they are packed. A plan routine
// fills it; then `allocate` sets `buffer` and the panels' data, and `release` ends the buffer.
struct vorn_l3_block_plan {
    // Which panels the buffer holds.
    enum Layout : std::int32_t { a_only = 1, b_only, both, copies_of_b, copies_of_a };

    // These two give 1 for a layout that they don't handle. A refusal only leaves `buffer` null.
    using Allocate = std::int32_t(vorn_l3_block_plan& plan);
    using Attach = std::int32_t(void* block, vorn_l3_block_plan& plan); // of `size` bytes
    using Size = vorn::i64(vorn_l3_block_plan& plan);
    using Release = void(vorn_l3_block_plan& plan);

    void* buffer = nullptr;
    vorn_pack_header* pack_header = nullptr;
    vorn::Matrix a_panel{}, b_panel{};
    std::int32_t layout = 0;
    vorn::i64 m_block = 0, n_block = 0, k_block = 0;
    // Each panel lies so many bytes behind such a boundary. The routines don't read these four.
    vorn::i64 a_offset = 0, a_align = 0, b_offset = 0, b_align = 0;
    vorn::i64 copies = 0;
    Allocate* allocate = nullptr;
    Size* size = nullptr; // this and `attach` only under the scheme sized_and_placed
    Attach* attach = nullptr;
    Release* release = nullptr;
};

namespace vorn::wide {

using Params = vorn_dgemm_params;
using Plan = vorn_l3_block_plan;

struct Family;
using Desc = vorn_l3_desc<Family>;

// C := beta * C; beta 0 clears it.
using ScaleC = void(const Matrix& c, const double* beta);

// Packs scalar * source at the panel's data, and sets the panel's depth and lines. The offset tells
// a structured copy where the diagonal is.
using CopyBlock = void(const Matrix& source, Matrix& panel, const double* scalar,
                       const i64* offset);

// C := A * B for beta 0, else C + A * B. Alpha is in a panel already.
using KernelCall = void(const double* alpha, const Matrix& a_panel, const Matrix& b_panel,
                        const double* beta, const Matrix& c, const i64* offset);

// The whole operation, under the caller's plan or, for null, its own. It gives 0. An operation that
// overwrites B has no C.
using Compute = std::int32_t(Params& params, Matrix& a, const Matrix& b, const Matrix* c,
                             Plan* plan, const Desc& desc);

// The same without a buffer.
using ComputeSmall = void(const Params& params, const Matrix& a, const Matrix& b, const Matrix* c);

struct Family {
    using Slot1 = ScaleC;
    using Slot2 = CopyBlock; // of A
    using Slot3 = CopyBlock; // of B
    using Kernel = KernelCall;
    using Driver = Compute;
    using Fallback = ComputeSmall;
    // For a triangular operand: rewrites the diagonal in its panel; the kernel of a block on it.
    using Aux1 = void(const Matrix& panel, i64 offset);
    using Aux2 = KernelCall;
    // For a triangle of C: scales it; the whole operation, which gives 2 for want of a buffer.
    using Aux3 = void(const Matrix& c, const double* beta, const i64* offset);
    using Aux4 = std::int32_t(Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                              const i64* offset, Plan* plan, const Desc& desc);
};

} // namespace vorn::wide
