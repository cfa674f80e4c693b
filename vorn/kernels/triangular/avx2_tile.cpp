// The tile kernels of DTRSM and DTRMM on code path 5.
#include "kernels/dgemm/wide/packed.h"
#include "kernels/triangular/tile.h"

using namespace vorn;

namespace {

template <bool Strict>
struct Tiles : Avx2Packed<Strict> {
    static constexpr int b_lines_per_full_tile = 10, c_spacing = 0;

    // A sum that begins at the diagonal begins with a plain product, which keeps a zero's sign.
    static constexpr double start(Variant v) { return v.solve || v.before() ? 0.0 : -0.0; }
    static constexpr Schedule schedule(Variant v, int rows, int cols) {
        Schedule schedule = Avx2Packed<Strict>::schedule(rows, cols);
        schedule.c_groups = 0;
        if (v.solve && !v.before())
            schedule.b.fetch = Fetch::non_temporal;
        return schedule;
    }
    template <Variant V, int Rows, int Cols>
    static constexpr auto update =
        panel_update<Avx2, Rows, Cols, Tiles::order(Rows, Cols), schedule(V, Rows, Cols)>;
};

} // namespace

VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrsm_kernel_1, Tiles<false>, dtrsm_variant(1))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrsm_kernel_2, Tiles<false>, dtrsm_variant(2))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrsm_kernel_3, Tiles<false>, dtrsm_variant(3))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrsm_kernel_4, Tiles<false>, dtrsm_variant(4))

VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrmm_kernel_1, Tiles<false>, dtrmm_variant(1))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrmm_kernel_2, Tiles<false>, dtrmm_variant(2))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrmm_kernel_3, Tiles<false>, dtrmm_variant(3))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrmm_kernel_4, Tiles<false>, dtrmm_variant(4))

VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrsm_kernel_1_strict, Tiles<true>, dtrsm_variant(1))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrsm_kernel_2_strict, Tiles<true>, dtrsm_variant(2))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrsm_kernel_3_strict, Tiles<true>, dtrsm_variant(3))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrsm_kernel_4_strict, Tiles<true>, dtrsm_variant(4))

VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrmm_kernel_1_strict, Tiles<true>, dtrmm_variant(1))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrmm_kernel_2_strict, Tiles<true>, dtrmm_variant(2))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrmm_kernel_3_strict, Tiles<true>, dtrmm_variant(3))
VORN_TRIANGULAR_KERNEL(vorn_blas_avx2_dtrmm_kernel_4_strict, Tiles<true>, dtrmm_variant(4))
