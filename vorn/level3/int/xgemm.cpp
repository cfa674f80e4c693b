// The dispatchers of whole products. They stand apart from the others because they draw in every
// code path's DGEMM.
#include "level3/dispatch.h"
#include "level3/int/dispatchers.h"

using namespace vorn;

void vorn_blas_xgemm_s8u8s32(VORN_PRODUCT_PARAMETERS(S8U8), int x, int y, int z) {
    static auto* const routine =
        dispatch<Xgemm<S8U8>>({.avx512 = vorn_blas_avx512_xgemm_s8u8s32,
                               .avx512_zep = vorn_blas_avx512_zep_xgemm_s8u8s32,
                               .avx2 = vorn_blas_avx2_xgemm_s8u8s32,
                               .avx = vorn_blas_avx_xgemm_s8u8s32,
                               .sse42 = vorn_blas_sse42_xgemm_s8u8s32,
                               .ssse3 = vorn_blas_ssse3_xgemm_s8u8s32,
                               .generic = vorn_blas_generic_xgemm_s8u8s32,
                               .repro = vorn_blas_repro_xgemm_s8u8s32});
    routine(VORN_PRODUCT_ARGUMENTS, x, y, z);
}

void vorn_blas_xgemm_s16s16s32(VORN_PRODUCT_PARAMETERS(S16S16), int x, int y, int z) {
    static auto* const routine =
        dispatch<Xgemm<S16S16>>({.avx512 = vorn_blas_avx512_xgemm_s16s16s32,
                                 .avx512_zep = vorn_blas_avx512_zep_xgemm_s16s16s32,
                                 .avx2 = vorn_blas_avx2_xgemm_s16s16s32,
                                 .avx = vorn_blas_avx_xgemm_s16s16s32,
                                 .sse42 = vorn_blas_sse42_xgemm_s16s16s32,
                                 .ssse3 = vorn_blas_ssse3_xgemm_s16s16s32,
                                 .generic = vorn_blas_generic_xgemm_s16s16s32,
                                 .repro = vorn_blas_repro_xgemm_s16s16s32});
    routine(VORN_PRODUCT_ARGUMENTS, x, y, z);
}
