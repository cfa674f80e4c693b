// The double-precision product's arithmetic on code path 6: AVX-512F alone, for many-core
// processors.
#include "kernels/dgemm/wide/packed.h"
#include "kernels/dgemm/wide/routines.h"
#include "kernels/dgemm/wide/skinny.h"
#include "kernels/dgemm/wide/small.h"
#include "kernels/dgemm/wide/unpacked.h"

using namespace vorn;

namespace {

using Packed = Avx512ZepPacked;

struct Unpacked {
    using S = Avx512;
    static constexpr int NV = 3, NC = 8, copy_above = 24, copy_mask = 63;
    static constexpr UnpackedDistances ahead{.a_columns = 4,
                                             .panel_bytes = 320,
                                             .b_bytes = 128,
                                             .b_rows = 4,
                                             .next_fetch = Fetch::third_level,
                                             .c_fetch = Fetch::first_level};

    static constexpr Order order(int, int) { return one_fused_chain; }
};

} // namespace

VORN_PANEL_COPY(vorn_blas_avx512_zep_dgemm_copyan, Packed, m_r, false)
VORN_PANEL_COPY(vorn_blas_avx512_zep_dgemm_copyat, Packed, m_r, true)
VORN_PANEL_COPY(vorn_blas_avx512_zep_dgemm_copybn, Packed, n_r, true)
VORN_PANEL_COPY(vorn_blas_avx512_zep_dgemm_copybt, Packed, n_r, false)

VORN_PACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_8x28_b0, Packed, Beta::zero)
VORN_PACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_8x28_b1, Packed, Beta::one)

VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_nn_24x8_b0, Unpacked, false, false,
                     Beta::zero)
VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_nt_24x8_b0, Unpacked, false, true,
                     Beta::zero)
VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_tn_24x8_b0, Unpacked, true, false,
                     Beta::zero)
VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_tt_24x8_b0, Unpacked, true, true, Beta::zero)
VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_nn_24x8_b1, Unpacked, false, false,
                     Beta::one)
VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_nt_24x8_b1, Unpacked, false, true, Beta::one)
VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_tn_24x8_b1, Unpacked, true, false, Beta::one)
VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_tt_24x8_b1, Unpacked, true, true, Beta::one)
VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_nn_24x8_bx, Unpacked, false, false,
                     Beta::any)
VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_nt_24x8_bx, Unpacked, false, true, Beta::any)
VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_tn_24x8_bx, Unpacked, true, false, Beta::any)
VORN_UNPACKED_KERNEL(vorn_blas_avx512_zep_dgemm_kernel_tt_24x8_bx, Unpacked, true, true, Beta::any)

UnpackedKernels vorn_blas_avx512_zep_dgemm_unpacked_kernels = {
    VORN_UNPACKED_GROUP(
        vorn_blas_avx512_zep_dgemm_kernel_nn_24x8_b0, vorn_blas_avx512_zep_dgemm_kernel_nt_24x8_b0,
        vorn_blas_avx512_zep_dgemm_kernel_tn_24x8_b0, vorn_blas_avx512_zep_dgemm_kernel_tt_24x8_b0),
    VORN_UNPACKED_GROUP(
        vorn_blas_avx512_zep_dgemm_kernel_nn_24x8_b1, vorn_blas_avx512_zep_dgemm_kernel_nt_24x8_b1,
        vorn_blas_avx512_zep_dgemm_kernel_tn_24x8_b1, vorn_blas_avx512_zep_dgemm_kernel_tt_24x8_b1),
    VORN_UNPACKED_GROUP(
        vorn_blas_avx512_zep_dgemm_kernel_nn_24x8_bx, vorn_blas_avx512_zep_dgemm_kernel_nt_24x8_bx,
        vorn_blas_avx512_zep_dgemm_kernel_tn_24x8_bx, vorn_blas_avx512_zep_dgemm_kernel_tt_24x8_bx),
};

VORN_WIDE_SMALL(vorn_blas_avx512_zep_dgemm_small, Avx512)
VORN_SCALE_C(vorn_blas_avx512_zep_dgemm_scale_c, Avx512)

VORN_TN_DOT_KERNEL(vorn_blas_avx512_zep_dgemm_tn_dot_b0, Avx512, true)
VORN_TN_DOT_KERNEL(vorn_blas_avx512_zep_dgemm_tn_dot_bx, Avx512, false)
VORN_TN_DOT(vorn_blas_avx512_zep_dgemm_tn_dot, vorn_blas_avx512_zep_dgemm_tn_dot_b0,
            vorn_blas_avx512_zep_dgemm_tn_dot_bx)
VORN_NN_N2_KERNEL(vorn_blas_avx512_zep_dgemm_nn_n2_b0, Avx512, true)
VORN_NN_N2_KERNEL(vorn_blas_avx512_zep_dgemm_nn_n2_bx, Avx512, false)
VORN_NN_N2(vorn_blas_avx512_zep_dgemm_nn_n2, vorn_blas_avx512_zep_dgemm_nn_n2_b0,
           vorn_blas_avx512_zep_dgemm_nn_n2_bx)
