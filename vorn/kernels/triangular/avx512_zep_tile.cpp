// The tile kernels of DTRSM and DTRMM on code path 6.
#include "kernels/dgemm/wide/packed.h"
#include "kernels/triangular/tile.h"

using namespace vorn;

namespace {

template <int Rows, int Cols>
[[gnu::always_inline]] inline void
vorn_blas_avx512_zep_dtr_panel_update(LineSums<Avx512, Cols, Rows>& tile, i64 k, Operands& at) {
    using K = Avx512ZepPacked;
    panel_update<Avx512, Rows, Cols, K::order(Rows, Cols), K::schedule(Rows, Cols)>(tile, k, at);
}

struct Tiles : Avx512ZepPacked {
    static constexpr int b_lines_per_full_tile = 0, c_spacing = 0;

    static constexpr double start(Variant) { return 0.0; }
    template <Variant, int Rows, int Cols>
    static constexpr auto update = vorn_blas_avx512_zep_dtr_panel_update<Rows, Cols>;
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
