// The tile kernels of DTRSM and DTRMM on code path 7.
#include "kernels/dgemm/wide/packed.h"
#include "kernels/triangular/tile.h"

using namespace vorn;

namespace {

struct Tiles : Avx512Packed {
    static constexpr int b_lines_per_full_tile = 0, c_spacing = 512;

    static constexpr double start(Variant) { return 0.0; }
    // The k loop may be short, so C is asked for before it.
    static constexpr Schedule schedule(int rows, int cols) {
        Schedule schedule = Avx512Packed::schedule(rows, cols);
        schedule.c_before = {8 * (rows < S::W ? rows - 1 : S::W - 1), Fetch::write};
        schedule.c_groups = 0;
        return schedule;
    }
    template <Variant, int Rows, int Cols>
    static constexpr auto update =
        panel_update<S, Rows, Cols, order(Rows, Cols), schedule(Rows, Cols)>;
};

} // namespace

VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_dtrsm_kernel_1, Tiles, dtrsm_variant(1))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_dtrsm_kernel_2, Tiles, dtrsm_variant(2))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_dtrsm_kernel_3, Tiles, dtrsm_variant(3))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_dtrsm_kernel_4, Tiles, dtrsm_variant(4))

VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_dtrmm_kernel_1, Tiles, dtrmm_variant(1))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_dtrmm_kernel_2, Tiles, dtrmm_variant(2))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_dtrmm_kernel_3, Tiles, dtrmm_variant(3))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx512_dtrmm_kernel_4, Tiles, dtrmm_variant(4))
