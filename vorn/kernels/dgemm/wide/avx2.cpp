// The double-precision product's arithmetic on code path 5: AVX2 with FMA.
#include "kernels/dgemm/wide/packed.h"
#include "kernels/dgemm/wide/routines.h"
#include "kernels/dgemm/wide/skinny.h"
#include "kernels/dgemm/wide/small.h"
#include "kernels/dgemm/wide/unpacked.h"

using namespace vorn;

namespace {

using Packed = Avx2Packed<false>;
using StrictPacked = Avx2Packed<true>;

// The count of the last rows isn't a constant here: loading them by halves would branch in every
// step.
struct MaskedAvx2 : Avx2 {
    using Avx2::load;
    static V load(const double* p, int n) {
        return _mm256_maskload_pd(p,
                                  _mm256_cmpgt_epi64(_mm256_set1_epi64x(n), __m256i{0, 1, 2, 3}));
    }
};

struct Unpacked {
    using S = MaskedAvx2;
    static constexpr int NV = 2, NC = 6, copy_above = 18, copy_mask = 31;
    static constexpr UnpackedDistances ahead{.a_columns = 8,
                                             .panel_bytes = 640,
                                             .b_bytes = 64,
                                             .b_rows = 6,
                                             .next_fetch = Fetch::third_level,
                                             .c_fetch = Fetch::first_level,
                                             .c_groups = 14};

    static constexpr Order order(int vectors, int cols) {
        if (vectors == 1 || cols <= 3)
            return {.chains = 2, .turn = 2, .fused = cols >= 3, .join = {1}};
        return one_fused_chain;
    }
};

} // namespace

VORN_PANEL_COPY(vorn_blas_avx2_dgemm_copyan, Packed, m_r, false)
VORN_PANEL_COPY(vorn_blas_avx2_dgemm_copyat, Packed, m_r, true)
VORN_PANEL_COPY(vorn_blas_avx2_dgemm_copybn, Packed, n_r, true)
VORN_PANEL_COPY(vorn_blas_avx2_dgemm_copybt, Packed, n_r, false)

VORN_PACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_12x4_b0, Packed, Beta::zero)
VORN_PACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_12x4_b1, Packed, Beta::one)
VORN_PACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_12x4_b0_strict, StrictPacked, Beta::zero)
VORN_PACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_12x4_b1_strict, StrictPacked, Beta::one)

VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_nn_8x6_b0, Unpacked, false, false, Beta::zero)
VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_nt_8x6_b0, Unpacked, false, true, Beta::zero)
VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_tn_8x6_b0, Unpacked, true, false, Beta::zero)
VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_tt_8x6_b0, Unpacked, true, true, Beta::zero)
VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_nn_8x6_b1, Unpacked, false, false, Beta::one)
VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_nt_8x6_b1, Unpacked, false, true, Beta::one)
VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_tn_8x6_b1, Unpacked, true, false, Beta::one)
VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_tt_8x6_b1, Unpacked, true, true, Beta::one)
VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_nn_8x6_bx, Unpacked, false, false, Beta::any)
VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_nt_8x6_bx, Unpacked, false, true, Beta::any)
VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_tn_8x6_bx, Unpacked, true, false, Beta::any)
VORN_UNPACKED_KERNEL(vorn_blas_avx2_dgemm_kernel_tt_8x6_bx, Unpacked, true, true, Beta::any)

UnpackedKernels vorn_blas_avx2_dgemm_unpacked_kernels = {
    VORN_UNPACKED_GROUP(
        vorn_blas_avx2_dgemm_kernel_nn_8x6_b0, vorn_blas_avx2_dgemm_kernel_nt_8x6_b0,
        vorn_blas_avx2_dgemm_kernel_tn_8x6_b0, vorn_blas_avx2_dgemm_kernel_tt_8x6_b0),
    VORN_UNPACKED_GROUP(
        vorn_blas_avx2_dgemm_kernel_nn_8x6_b1, vorn_blas_avx2_dgemm_kernel_nt_8x6_b1,
        vorn_blas_avx2_dgemm_kernel_tn_8x6_b1, vorn_blas_avx2_dgemm_kernel_tt_8x6_b1),
    VORN_UNPACKED_GROUP(
        vorn_blas_avx2_dgemm_kernel_nn_8x6_bx, vorn_blas_avx2_dgemm_kernel_nt_8x6_bx,
        vorn_blas_avx2_dgemm_kernel_tn_8x6_bx, vorn_blas_avx2_dgemm_kernel_tt_8x6_bx),
};

VORN_WIDE_SMALL(vorn_blas_avx2_dgemm_small, Avx2)
VORN_SCALE_C(vorn_blas_avx2_dgemm_scale_c, Avx2)

VORN_NN_M6K6_KERNEL(vorn_blas_avx2_dgemm_nn_m6k6_b0, Avx2, true)
VORN_NN_M6K6_KERNEL(vorn_blas_avx2_dgemm_nn_m6k6_bx, Avx2, false)
