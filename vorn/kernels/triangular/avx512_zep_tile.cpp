// The tile kernels of DTRSM and DTRMM on code path 6.
#include "kernels/dgemm/wide/packed.h"
#include "kernels/triangular/tile.h"

using namespace vorn;

namespace {

struct Tiles : Avx512ZepPacked {
    static constexpr int b_lines_per_full_tile = 0;

    static constexpr double start(Variant) { return 0.0; }
    // Under this schedule the inlined k loop is vorn_blas_avx512_zep_dtr_panel_update<rows, cols>.
    static constexpr Schedule schedule(Variant, int rows, int cols) {
        return Avx512ZepPacked::schedule(rows, cols);
    }
};

} // namespace

VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_zep_dtrsm_kernel_1, Tiles, dtrsm_variant(1))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_zep_dtrsm_kernel_2, Tiles, dtrsm_variant(2))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_zep_dtrsm_kernel_3, Tiles, dtrsm_variant(3))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_zep_dtrsm_kernel_4, Tiles, dtrsm_variant(4))

VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_zep_dtrmm_kernel_1, Tiles, dtrmm_variant(1))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_zep_dtrmm_kernel_2, Tiles, dtrmm_variant(2))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_zep_dtrmm_kernel_3, Tiles, dtrmm_variant(3))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_zep_dtrmm_kernel_4, Tiles, dtrmm_variant(4))
