// The packers of the integer products. Each copies a block of `extent` lines (rows of op(A),
// columns of op(B)) with k values each into a panel that its code path's kernels read. In the
// names, `an` and `bt` find value p of line j at source[j + p * ld], `at` and `bn` find it at
// source[p + j * ld].
//
// A packer reads only its block, writes every byte of its panel and nothing else, and needs no
// alignment. It runs on any x86-64 processor and on any number of threads.
#pragma once

#include "kernels/index.h"

namespace vorn {

// `scale`, `panel_ld` and `diagonal` are never read. Those named _rowsum or _colsum store each
// line's sum, wrapped to 32 bits, in `sums`; the others don't touch it.
template <class T>
using Packer = void(const i64* k, const i64* extent, const T* source, const i64* ld,
                    const float* scale, T* panel, const i64* panel_ld, const i64* diagonal,
                    std::int32_t* sums);

// Code path 6 has 16-bit panels for both widths.
template <class T>
using WordPacker = void(const i64* k, const i64* extent, const T* source, const i64* ld,
                        std::int16_t* panel);

} // namespace vorn

// Dense panels: extent * k values, in the strips of kernels/cut.h. A strip holds the first 4 bytes
// of each of its lines, then the next 4 of each, and so on; at its end 2 of each, then 1 of each,
// as far as they are left.

// Strips of 48 rows: code path 7.
vorn::Packer<std::int8_t> vorn_blas_avx512_gemm_s8u8s32_copyan,
    vorn_blas_avx512_gemm_s8u8s32_copyan_rowsum, vorn_blas_avx512_gemm_s8u8s32_copyat,
    vorn_blas_avx512_gemm_s8u8s32_copyat_rowsum;
vorn::Packer<std::int16_t> vorn_blas_avx512_gemm_s16s16s32_copyan,
    vorn_blas_avx512_gemm_s16s16s32_copyan_rowsum, vorn_blas_avx512_gemm_s16s16s32_copyat,
    vorn_blas_avx512_gemm_s16s16s32_copyat_rowsum;

// Strips of 24 rows: code path 5 with dot products.
vorn::Packer<std::int8_t> vorn_blas_avx2_gemm_s8u8s32_copyan_24,
    vorn_blas_avx2_gemm_s8u8s32_copyan_rowsum_24, vorn_blas_avx2_gemm_s8u8s32_copyat_24,
    vorn_blas_avx2_gemm_s8u8s32_copyat_rowsum_24;
vorn::Packer<std::int16_t> vorn_blas_avx2_gemm_s16s16s32_copyan_24,
    vorn_blas_avx2_gemm_s16s16s32_copyan_rowsum_24, vorn_blas_avx2_gemm_s16s16s32_copyat_24,
    vorn_blas_avx2_gemm_s16s16s32_copyat_rowsum_24;

// Strips of 16 rows: code path 5 without them, and paths 4 and 3, which borrow the 8-bit ones.
vorn::Packer<std::int8_t> vorn_blas_avx2_gemm_s8u8s32_copyan_16,
    vorn_blas_avx2_gemm_s8u8s32_copyan_rowsum_16, vorn_blas_avx2_gemm_s8u8s32_copyat_16,
    vorn_blas_avx2_gemm_s8u8s32_copyat_rowsum_16;
vorn::Packer<std::int16_t> vorn_blas_avx2_gemm_s16s16s32_copyan_16,
    vorn_blas_avx2_gemm_s16s16s32_copyan_rowsum_16, vorn_blas_avx2_gemm_s16s16s32_copyat_16,
    vorn_blas_avx2_gemm_s16s16s32_copyat_rowsum_16;
vorn::Packer<std::int16_t> vorn_blas_avx_gemm_s16s16s32_copyan,
    vorn_blas_avx_gemm_s16s16s32_copyan_rowsum, vorn_blas_avx_gemm_s16s16s32_copyat,
    vorn_blas_avx_gemm_s16s16s32_copyat_rowsum;

// Strips of 8 columns: code path 7.
vorn::Packer<std::uint8_t> vorn_blas_avx512_gemm_s8u8s32_copybn,
    vorn_blas_avx512_gemm_s8u8s32_copybn_colsum, vorn_blas_avx512_gemm_s8u8s32_copybt,
    vorn_blas_avx512_gemm_s8u8s32_copybt_colsum;
vorn::Packer<std::int16_t> vorn_blas_avx512_gemm_s16s16s32_copybn,
    vorn_blas_avx512_gemm_s16s16s32_copybn_colsum, vorn_blas_avx512_gemm_s16s16s32_copybt,
    vorn_blas_avx512_gemm_s16s16s32_copybt_colsum;

// Strips of 4 columns: code path 5.
vorn::Packer<std::uint8_t> vorn_blas_avx2_gemm_s8u8s32_copybn,
    vorn_blas_avx2_gemm_s8u8s32_copybn_colsum, vorn_blas_avx2_gemm_s8u8s32_copybt,
    vorn_blas_avx2_gemm_s8u8s32_copybt_colsum;
vorn::Packer<std::int16_t> vorn_blas_avx2_gemm_s16s16s32_copybn,
    vorn_blas_avx2_gemm_s16s16s32_copybn_colsum, vorn_blas_avx2_gemm_s16s16s32_copybt,
    vorn_blas_avx2_gemm_s16s16s32_copybt_colsum;

// Strips of 2 columns: code paths 4 and 3.
vorn::Packer<std::uint8_t> vorn_blas_avx_gemm_s8u8s32_copybn,
    vorn_blas_avx_gemm_s8u8s32_copybn_colsum, vorn_blas_avx_gemm_s8u8s32_copybt,
    vorn_blas_avx_gemm_s8u8s32_copybt_colsum;
vorn::Packer<std::int16_t> vorn_blas_avx_gemm_s16s16s32_copybn,
    vorn_blas_avx_gemm_s16s16s32_copybn_colsum, vorn_blas_avx_gemm_s16s16s32_copybt,
    vorn_blas_avx_gemm_s16s16s32_copybt_colsum;

// Tile panels, without sums: extent * round_up(k, 64) bytes, the depth filled with zeros. Strips
// have 32 lines, the last one the rest. A strip holds, for each 64 values of depth,
// - of B: the 64 bytes of each line;
// - of A: its first 16 lines as a dense strip, then the others as a second one.
vorn::Packer<std::int8_t> vorn_blas_avx512_gemm_s8u8s32_copyan_amx,
    vorn_blas_avx512_gemm_s8u8s32_copyat_amx;
vorn::Packer<std::uint8_t> vorn_blas_avx512_gemm_s8u8s32_copybn_amx,
    vorn_blas_avx512_gemm_s8u8s32_copybt_amx;

// Panels of code path 6: every value widened to 16 bits, the depth filled with zeros to a multiple
// of 8.
// - A: dense strips of 16 rows, the last one filled with rows of zeros.
// - B: strips of 28 columns, then at most one of 16, then single columns. A strip holds 8 values of
//   each of its columns, then the next 8 of each.
vorn::WordPacker<std::int8_t> vorn_blas_avx512_zep_gemm_s8u8s32_copyan_4vnniw,
    vorn_blas_avx512_zep_gemm_s8u8s32_copyat_4vnniw;
vorn::WordPacker<std::uint8_t> vorn_blas_avx512_zep_gemm_s8u8s32_copybn_4vnniw,
    vorn_blas_avx512_zep_gemm_s8u8s32_copybt_4vnniw;
vorn::WordPacker<std::int16_t> vorn_blas_avx512_zep_gemm_s16s16s32_packan,
    vorn_blas_avx512_zep_gemm_s16s16s32_packat, vorn_blas_avx512_zep_gemm_s16s16s32_packbn,
    vorn_blas_avx512_zep_gemm_s16s16s32_packbt;
