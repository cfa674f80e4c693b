#include "level3/records.h"

using vorn::i64;
using vorn::Matrix;

namespace {

// As numbers: an empty operand may be null, and a panel that has no buffer yet is.
void* advanced(const void* base, i64 elements, i64 elem_size) {
    return reinterpret_cast<void*>(reinterpret_cast<std::intptr_t>(base) + elements * elem_size);
}

} // namespace

void* vorn_l3_addr_colmajor(i64 i, i64 j, const Matrix* matrix) {
    return advanced(matrix->data, i + j * matrix->ld, matrix->elem_size);
}

void* vorn_l3_addr_transposed(i64 i, i64 j, const Matrix* matrix) {
    return advanced(matrix->data, j + i * matrix->ld, matrix->elem_size);
}

void* vorn_l3_addr_panel(i64 i, i64 j, const Matrix* panel) {
    const i64 depth = vorn::round_up(panel->rows, panel->granule);
    return advanced(panel->data, i * panel->stride + j * depth, panel->elem_size);
}

void* vorn_l3_offset_fixed(i64, i64, const Matrix* matrix) {
    return const_cast<void*>(matrix->offset);
}

void* vorn_l3_offset_per_row(i64 i, i64, const Matrix* matrix) {
    return advanced(matrix->offset, i, matrix->elem_size);
}

void* vorn_l3_offset_per_col(i64, i64 j, const Matrix* matrix) {
    return advanced(matrix->offset, j, matrix->elem_size);
}

Matrix Matrix::block(i64 i, i64 block_rows, i64 j, i64 block_cols) const {
    Matrix part = *this;
    part.rows = block_rows;
    part.cols = block_cols;
    part.data = addr(i, j, this);
    if (offset && offset_at)
        part.offset = offset_at(i, j, this);
    if (sums)
        part.sums += j;
    return part;
}

namespace vorn {

std::int32_t transposition_code(const char* letter) {
    if (!letter)
        return 3;
    return is_letter(*letter, 'N')   ? 0
           : is_letter(*letter, 'T') ? 1
           : is_letter(*letter, 'C') ? 2
                                     : -1;
}

Matrix describe(const char* letter, i64 rows, i64 cols, const void* data, i64 elem_size, i64 ld) {
    const std::int32_t code = transposition_code(letter);
    return {.data = const_cast<void*>(data),
            .rows = rows,
            .cols = cols,
            .ld = ld,
            .rows_total = rows,
            .elem_size = elem_size,
            .flags = letter && code >= 0 ? Matrix::plain << code : 0,
            .addr = letter && code != 0 ? vorn_l3_addr_transposed : vorn_l3_addr_colmajor};
}

std::int32_t finish_blocking(Blocking& blocking, i64 m_r, i64 n_r, i64 k_granule, i64 unit) {
    const bool stood =
        blocking.m_r == m_r && blocking.n_r == n_r && blocking.k_granule == k_granule;
    blocking.m_r = m_r;
    blocking.n_r = n_r;
    blocking.k_granule = k_granule;
    blocking.m_r_up = round_up(m_r, unit);
    blocking.n_r_up = round_up(n_r, unit);
    blocking.k_granule_up = round_up(k_granule, unit);
    if (!blocking.kernel_variant)
        blocking.kernel_variant = 2;
    if (!blocking.copy_mode)
        blocking.copy_mode = Blocking::pack_both;
    if (!blocking.loop_order)
        blocking.loop_order = Blocking::m_outermost;
    return stood;
}

} // namespace vorn
