// What several code paths share, and so must run on the narrowest: all packers, and the rounding
// store of the matrix-vector kernels.
#include "kernels/int/gemv_kernels.h"
#include "kernels/int/pack.h"
#include "kernels/int/packers.h"

using namespace vorn;

#define PACKER(Layout, neighbours, with_sums, name)                                                \
    void name(const i64* k, const i64* extent, const Layout::Cell* source, const i64* ld,          \
              const float*, Layout::Cell* panel, const i64*, const i64*, std::int32_t* sums) {     \
        pack<Layout, Along::neighbours, Sums::with_sums>(*k, *extent, source, *ld, panel, sums);   \
    }

// For a source that isn't transposed, then for one that is; each without and with sums.
#define PACKERS(Layout, n_neighbours, t_neighbours, n, n_sums, t, t_sums)                          \
    PACKER(Layout, n_neighbours, none, n)                                                          \
    PACKER(Layout, n_neighbours, stored, n_sums)                                                   \
    PACKER(Layout, t_neighbours, none, t)                                                          \
    PACKER(Layout, t_neighbours, stored, t_sums)

#define WORD_PACKER(Layout, Source, neighbours, name)                                              \
    void name(const i64* k, const i64* extent, const Source* source, const i64* ld,                \
              std::int16_t* panel) {                                                               \
        pack<Layout, Along::neighbours>(*k, *extent, source, *ld, panel);                          \
    }

template <int Widest>
using DenseA = Dense<std::int8_t, Widest>;
template <int Widest>
using DenseB = Dense<std::uint8_t, Widest>;
template <int Widest>
using Dense16 = Dense<std::int16_t, Widest>;

PACKERS(DenseA<48>, lines, depth, vorn_blas_avx512_gemm_s8u8s32_copyan,
        vorn_blas_avx512_gemm_s8u8s32_copyan_rowsum, vorn_blas_avx512_gemm_s8u8s32_copyat,
        vorn_blas_avx512_gemm_s8u8s32_copyat_rowsum)
PACKERS(DenseA<24>, lines, depth, vorn_blas_avx2_gemm_s8u8s32_copyan_24,
        vorn_blas_avx2_gemm_s8u8s32_copyan_rowsum_24, vorn_blas_avx2_gemm_s8u8s32_copyat_24,
        vorn_blas_avx2_gemm_s8u8s32_copyat_rowsum_24)
PACKERS(DenseA<16>, lines, depth, vorn_blas_avx2_gemm_s8u8s32_copyan_16,
        vorn_blas_avx2_gemm_s8u8s32_copyan_rowsum_16, vorn_blas_avx2_gemm_s8u8s32_copyat_16,
        vorn_blas_avx2_gemm_s8u8s32_copyat_rowsum_16)
PACKERS(DenseB<8>, depth, lines, vorn_blas_avx512_gemm_s8u8s32_copybn,
        vorn_blas_avx512_gemm_s8u8s32_copybn_colsum, vorn_blas_avx512_gemm_s8u8s32_copybt,
        vorn_blas_avx512_gemm_s8u8s32_copybt_colsum)
PACKERS(DenseB<4>, depth, lines, vorn_blas_avx2_gemm_s8u8s32_copybn,
        vorn_blas_avx2_gemm_s8u8s32_copybn_colsum, vorn_blas_avx2_gemm_s8u8s32_copybt,
        vorn_blas_avx2_gemm_s8u8s32_copybt_colsum)
PACKERS(DenseB<2>, depth, lines, vorn_blas_avx_gemm_s8u8s32_copybn,
        vorn_blas_avx_gemm_s8u8s32_copybn_colsum, vorn_blas_avx_gemm_s8u8s32_copybt,
        vorn_blas_avx_gemm_s8u8s32_copybt_colsum)

PACKERS(Dense16<48>, lines, depth, vorn_blas_avx512_gemm_s16s16s32_copyan,
        vorn_blas_avx512_gemm_s16s16s32_copyan_rowsum, vorn_blas_avx512_gemm_s16s16s32_copyat,
        vorn_blas_avx512_gemm_s16s16s32_copyat_rowsum)
PACKERS(Dense16<24>, lines, depth, vorn_blas_avx2_gemm_s16s16s32_copyan_24,
        vorn_blas_avx2_gemm_s16s16s32_copyan_rowsum_24, vorn_blas_avx2_gemm_s16s16s32_copyat_24,
        vorn_blas_avx2_gemm_s16s16s32_copyat_rowsum_24)
PACKERS(Dense16<16>, lines, depth, vorn_blas_avx2_gemm_s16s16s32_copyan_16,
        vorn_blas_avx2_gemm_s16s16s32_copyan_rowsum_16, vorn_blas_avx2_gemm_s16s16s32_copyat_16,
        vorn_blas_avx2_gemm_s16s16s32_copyat_rowsum_16)
PACKERS(Dense16<16>, lines, depth, vorn_blas_avx_gemm_s16s16s32_copyan,
        vorn_blas_avx_gemm_s16s16s32_copyan_rowsum, vorn_blas_avx_gemm_s16s16s32_copyat,
        vorn_blas_avx_gemm_s16s16s32_copyat_rowsum)
PACKERS(Dense16<8>, depth, lines, vorn_blas_avx512_gemm_s16s16s32_copybn,
        vorn_blas_avx512_gemm_s16s16s32_copybn_colsum, vorn_blas_avx512_gemm_s16s16s32_copybt,
        vorn_blas_avx512_gemm_s16s16s32_copybt_colsum)
PACKERS(Dense16<4>, depth, lines, vorn_blas_avx2_gemm_s16s16s32_copybn,
        vorn_blas_avx2_gemm_s16s16s32_copybn_colsum, vorn_blas_avx2_gemm_s16s16s32_copybt,
        vorn_blas_avx2_gemm_s16s16s32_copybt_colsum)
PACKERS(Dense16<2>, depth, lines, vorn_blas_avx_gemm_s16s16s32_copybn,
        vorn_blas_avx_gemm_s16s16s32_copybn_colsum, vorn_blas_avx_gemm_s16s16s32_copybt,
        vorn_blas_avx_gemm_s16s16s32_copybt_colsum)

PACKER(TilesA, lines, none, vorn_blas_avx512_gemm_s8u8s32_copyan_amx)
PACKER(TilesA, depth, none, vorn_blas_avx512_gemm_s8u8s32_copyat_amx)
PACKER(TilesB, depth, none, vorn_blas_avx512_gemm_s8u8s32_copybn_amx)
PACKER(TilesB, lines, none, vorn_blas_avx512_gemm_s8u8s32_copybt_amx)

WORD_PACKER(WordsA, std::int8_t, lines, vorn_blas_avx512_zep_gemm_s8u8s32_copyan_4vnniw)
WORD_PACKER(WordsA, std::int8_t, depth, vorn_blas_avx512_zep_gemm_s8u8s32_copyat_4vnniw)
WORD_PACKER(WordsB, std::uint8_t, depth, vorn_blas_avx512_zep_gemm_s8u8s32_copybn_4vnniw)
WORD_PACKER(WordsB, std::uint8_t, lines, vorn_blas_avx512_zep_gemm_s8u8s32_copybt_4vnniw)
WORD_PACKER(WordsA, std::int16_t, lines, vorn_blas_avx512_zep_gemm_s16s16s32_packan)
WORD_PACKER(WordsA, std::int16_t, depth, vorn_blas_avx512_zep_gemm_s16s16s32_packat)
WORD_PACKER(WordsB, std::int16_t, depth, vorn_blas_avx512_zep_gemm_s16s16s32_packbn)
WORD_PACKER(WordsB, std::int16_t, lines, vorn_blas_avx512_zep_gemm_s16s16s32_packbt)

void vorn_blas_avx512_gemv_s8u8s32_round_store(std::int32_t* destination, double value) {
    *destination = round_to_int32(value);
}
