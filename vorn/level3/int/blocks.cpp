#include "level3/int/blocks.h"

#include "kernels/round.h"

#include <algorithm>

using namespace vorn;

#define VORN_SUBMATRIX(name)                                                                       \
    void name(i64 i, i64 rows, i64 j, i64 cols, const Matrix& whole, Matrix& block) {              \
        block = whole.block(i, rows, j, cols);                                                     \
    }

VORN_SUBMATRIX(vorn_blas_gemm_s8u8s32_submatrix)
VORN_SUBMATRIX(vorn_blas_avx512_gemm_s8u8s32_submatrix)
VORN_SUBMATRIX(vorn_blas_avx512_zep_gemm_s8u8s32_submatrix)
VORN_SUBMATRIX(vorn_blas_avx2_gemm_s8u8s32_submatrix)
VORN_SUBMATRIX(vorn_blas_avx_gemm_s8u8s32_submatrix)

namespace {

template <class Combine>
void combine_blocks(const Matrix& x, const Matrix& y, Combine combine) {
    const bool upper = y.flags & Matrix::upper, lower = !upper && (x.flags & Matrix::lower);
    for (i64 j = 0; j < y.cols; ++j) {
        const std::int32_t* from = column_of(x, j);
        std::int32_t* to = column_of(y, j);
        for (i64 i = lower ? j : 0; i < (upper ? std::min(y.rows, j + 1) : y.rows); ++i)
            combine(from[i], to[i]);
    }
}

} // namespace

void vorn_blas_gemm_s8u8s32_add_block(const Matrix& x, const Matrix& y) {
    combine_blocks(x, y, [](std::int32_t from, std::int32_t& to) { to = wrapping_add(to, from); });
}

void vorn_blas_gemm_s8u8s32_copy_block(const Matrix& x, const Matrix& y) {
    combine_blocks(x, y, [](std::int32_t from, std::int32_t& to) { to = from; });
}
