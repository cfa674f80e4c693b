// The records that the integer products and the double-precision operations of the wide code paths
// share. All are plain values on the stack of one call; none owns what it points to.
#pragma once

#include "kernels/index.h"

#include <cstdint>

// A matrix, a block of one or a packed panel. Blocks are handed on by rewriting descriptors, never
// by copying elements.
struct vorn_l3_matrix_desc {
    using Address = void*(vorn::i64 i, vorn::i64 j, const vorn_l3_matrix_desc* matrix);

    enum Flag : std::int32_t {
        plain = 1,      // the letter was N
        transposed = 2, // T
        conjugated = 4, // C
        lower = 0x08,
        upper = 0x10,
        unit_diagonal = 0x40,
        packed = 0x80,
    };

    void* data = nullptr;
    vorn::i64 rows = 0, cols = 0; // as the product sees them; a panel's rows are its depth
    vorn::i64 ld = 0;
    vorn::i64 granule = 0;    // of a panel: its depth is rounded up to this
    vorn::i64 stride = 0;     // of a panel: the lines of a full strip
    vorn::i64 rows_total = 0; // the rows when it was made; blocks keep them
    vorn::i64 elem_size = 0;
    std::int32_t flags = 0;
    Address* addr = nullptr;
    // Only for the integer products:
    const void* offset = nullptr; // ao, bo or co
    std::int32_t* sums = nullptr; // of a panel: one for each line
    Address* offset_at = nullptr;

    bool is_transposed() const { return flags & (transposed | conjugated); }

    template <class T>
    T* at(vorn::i64 i, vorn::i64 j) const {
        return static_cast<T*>(addr(i, j, this));
    }

    // The block whose first element is (i, j), with its own offsets and sums.
    vorn_l3_matrix_desc block(vorn::i64 i, vorn::i64 block_rows, vorn::i64 j,
                              vorn::i64 block_cols) const;
};

// Where element (i, j) lies. In a panel, i counts along the depth and j is a strip's first line.
vorn_l3_matrix_desc::Address vorn_l3_addr_colmajor, vorn_l3_addr_transposed, vorn_l3_addr_panel;

// Where the offset of element (i, j) lies.
vorn_l3_matrix_desc::Address vorn_l3_offset_fixed, vorn_l3_offset_per_row, vorn_l3_offset_per_col;

// The register block of a code path's kernels, and the way in which a product is to run. Despite
// its name it serves every element type.
struct vorn_gemm_s8u8s32_blocking {
    enum CopyMode : std::int32_t { pack_both = 2, a_is_packed = 4, unpacked = 16 };
    enum LoopOrder : std::int32_t { m_outermost = 4, k_outermost = 32, a_packed_whole = 128 };
    enum BufferScheme : std::int32_t { sized_and_placed = 2 };

    std::int32_t kernel_variant = 0;
    std::int32_t copy_mode = 0;
    std::int32_t loop_order = 0;
    std::int32_t buffer_scheme = 0;
    std::int32_t wide16_flag = 0; // bytes are packed as 16-bit values
    std::int32_t vnni_flag = 0;
    std::int32_t tile_flag = 0;
    vorn::i64 m_r = 0, n_r = 0, k_granule = 0;
    vorn::i64 m_r_up = 0, n_r_up = 0, k_granule_up = 0;
    vorn::i64 vector_width = 0;
    // Fills in what was left 0 and forces the path's register block; 1 if that stood already.
    std::int32_t (*finish)(vorn_gemm_s8u8s32_blocking*) = nullptr;
};

// The routines that carry out one operation on one code path. The family, integer or double
// precision, gives each slot its function type and says what it is for.
template <class Family>
struct vorn_l3_desc {
    vorn::i64 block0 = 0, block1 = 0, block2 = 0;
    const char* name = nullptr;
    typename Family::Slot1* slot1 = nullptr;
    typename Family::Slot2* slot2 = nullptr;
    typename Family::Slot3* slot3 = nullptr;
    typename Family::Aux1* aux1 = nullptr;
    typename Family::Kernel* kernel = nullptr; // one pair of panels
    typename Family::Aux2* aux2 = nullptr;
    typename Family::Driver* driver = nullptr;     // the whole product
    typename Family::Fallback* fallback = nullptr; // the same without buffers
    typename Family::Aux3* aux3 = nullptr;
    typename Family::Aux4* aux4 = nullptr;
    vorn_gemm_s8u8s32_blocking blocking;
};

namespace vorn {

using Matrix = vorn_l3_matrix_desc;
using Blocking = vorn_gemm_s8u8s32_blocking;

// N 0, T 1, C 2 in either case; any other letter -1; no letter 3.
std::int32_t transposition_code(const char* letter);

// op(X) of rows x cols, for a stored X. Every letter but N addresses it as transposed; without a
// letter, as for C, it is taken as stored.
Matrix describe(const char* letter, i64 rows, i64 cols, const void* data, i64 elem_size, i64 ld);

// The finishing step of every path: sets the register block, rounds it up to `unit` and turns the
// modes that are still 0 into their defaults. 1 if the register block stood already.
std::int32_t finish_blocking(Blocking& blocking, i64 m_r, i64 n_r, i64 k_granule, i64 unit);

} // namespace vorn
