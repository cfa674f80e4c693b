// The blocked triangular and symmetric operations on code path 7.
#include "level3/wide/paths.h"
#include "level3/wide/rank_update.h"
#include "level3/wide/structured_copy.h"
#include "level3/wide/triangular.h"

using namespace vorn;
using namespace vorn::wide;

namespace {

struct Path : Path7 {
    static constexpr i64 narrow_b = 192;
    static constexpr auto copyan = vorn_blas_avx512_dgemm_copyan;
    static constexpr auto copyat = vorn_blas_avx512_dgemm_copyat;
    static constexpr auto copybn = vorn_blas_avx512_dgemm_copybn;
    static constexpr auto copybt = vorn_blas_avx512_dgemm_copybt;
    static constexpr auto b0 = vorn_blas_avx512_dgemm_kernel_24x8_b0;
    static constexpr auto b1 = vorn_blas_avx512_dgemm_kernel_24x8_b1;
    static constexpr auto dividing_dtrsm = dtrsm_small;
};

} // namespace

VORN_STRUCTURED_COPY(vorn_blas_avx512_dsymm_copy_a_upper, symmetric_copy<Path, Side::left, true>)
VORN_STRUCTURED_COPY(vorn_blas_avx512_dsymm_copy_a_lower, symmetric_copy<Path, Side::left, false>)
VORN_STRUCTURED_COPY(vorn_blas_avx512_dsymm_copy_b_upper, symmetric_copy<Path, Side::right, true>)
VORN_STRUCTURED_COPY(vorn_blas_avx512_dsymm_copy_b_lower, symmetric_copy<Path, Side::right, false>)

VORN_STRUCTURED_COPY(vorn_blas_avx512_dtr_copy_a_upper, triangular_copy<Path, Side::left, false>)
VORN_STRUCTURED_COPY(vorn_blas_avx512_dtr_copy_a_lower, triangular_copy<Path, Side::left, true>)
VORN_STRUCTURED_COPY(vorn_blas_avx512_dtr_copy_b_upper, triangular_copy<Path, Side::right, true>)
VORN_STRUCTURED_COPY(vorn_blas_avx512_dtr_copy_b_lower, triangular_copy<Path, Side::right, false>)

VORN_DIAGONAL(vorn_blas_avx512_dtrsm_diag_unit_a, Path::m_r, unit)
VORN_DIAGONAL(vorn_blas_avx512_dtrsm_diag_unit_b, Path::n_r, unit)
VORN_DIAGONAL(vorn_blas_avx512_dtrsm_diag_recip_a, Path::m_r, negative_quotient)
VORN_DIAGONAL(vorn_blas_avx512_dtrsm_diag_recip_b, Path::n_r, negative_quotient)

VORN_DTRSM_COMPUTE(vorn_blas_avx512_dtrsm_compute_1, Path, 1)
VORN_DTRSM_COMPUTE(vorn_blas_avx512_dtrsm_compute_2, Path, 2)
VORN_DTRSM_COMPUTE(vorn_blas_avx512_dtrsm_compute_3, Path, 3)
VORN_DTRSM_COMPUTE(vorn_blas_avx512_dtrsm_compute_4, Path, 4)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx512_dtrsm_kernel_call_1, vorn_blas_avx512_dtrsm_kernel_1)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx512_dtrsm_kernel_call_2, vorn_blas_avx512_dtrsm_kernel_2)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx512_dtrsm_kernel_call_3, vorn_blas_avx512_dtrsm_kernel_3)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx512_dtrsm_kernel_call_4, vorn_blas_avx512_dtrsm_kernel_4)

VORN_DTRMM_COMPUTE(vorn_blas_avx512_dtrmm_compute_1, Path, 1)
VORN_DTRMM_COMPUTE(vorn_blas_avx512_dtrmm_compute_2, Path, 2)
VORN_DTRMM_COMPUTE(vorn_blas_avx512_dtrmm_compute_3, Path, 3)
VORN_DTRMM_COMPUTE(vorn_blas_avx512_dtrmm_compute_4, Path, 4)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx512_dtrmm_kernel_call_1, vorn_blas_avx512_dtrmm_kernel_1)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx512_dtrmm_kernel_call_2, vorn_blas_avx512_dtrmm_kernel_2)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx512_dtrmm_kernel_call_3, vorn_blas_avx512_dtrmm_kernel_3)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx512_dtrmm_kernel_call_4, vorn_blas_avx512_dtrmm_kernel_4)

VORN_TRIANGLE_UPDATE(vorn_blas_avx512_dsyrk_update_a, Path, true, true)
VORN_TRIANGLE_UPDATE(vorn_blas_avx512_dsyrk_update_a_b0, Path, true, false)
VORN_TRIANGLE_UPDATE(vorn_blas_avx512_dsyrk_update_b, Path, false, true)
VORN_TRIANGLE_UPDATE(vorn_blas_avx512_dsyrk_update_b_b0, Path, false, false)
VORN_TRIANGLE_KERNEL_CALL(vorn_blas_avx512_dsyrk_kernel_call_a, vorn_blas_avx512_dsyrk_update_a_b0,
                          vorn_blas_avx512_dsyrk_update_a)
VORN_TRIANGLE_KERNEL_CALL(vorn_blas_avx512_dsyrk_kernel_call_b, vorn_blas_avx512_dsyrk_update_b_b0,
                          vorn_blas_avx512_dsyrk_update_b)

void vorn_blas_avx512_dsyrk_scale_c(const Matrix& c, const double* beta, const i64* offset) {
    scale_triangle(vorn_blas_avx512_dgemm_scale_c, c, beta, *offset);
}

std::int32_t vorn_blas_avx512_dsyrk_compute(Params& params, const Matrix& a, const Matrix& b,
                                            const Matrix& c, const i64* offset, Plan* plan,
                                            const Desc& desc) {
    return rank_update(params, a, b, c, offset, plan, Path::block_plan, desc);
}

std::int32_t vorn_blas_avx512_dsyrk_compute_prepacked(Params& params, const Matrix& a,
                                                      const Matrix& b, const Matrix& c,
                                                      const i64* offset, Plan* plan,
                                                      const Desc& desc) {
    return rank_update_prepacked(params, a, b, c, offset, *plan, desc);
}

constinit const StructuredRoutines vorn::wide::structured_on_path_7{
    .left = {vorn_blas_avx512_dsymm_copy_a_upper, vorn_blas_avx512_dsymm_copy_a_lower,
             vorn_blas_avx512_dtr_copy_a_upper, vorn_blas_avx512_dtr_copy_a_lower,
             vorn_blas_avx512_dtrsm_diag_unit_a, vorn_blas_avx512_dtrsm_diag_recip_a},
    .right = {vorn_blas_avx512_dsymm_copy_b_upper, vorn_blas_avx512_dsymm_copy_b_lower,
              vorn_blas_avx512_dtr_copy_b_upper, vorn_blas_avx512_dtr_copy_b_lower,
              vorn_blas_avx512_dtrsm_diag_unit_b, vorn_blas_avx512_dtrsm_diag_recip_b},
    .dtrsm = {{vorn_blas_avx512_dtrsm_compute_1, {vorn_blas_avx512_dtrsm_kernel_call_1}},
              {vorn_blas_avx512_dtrsm_compute_2, {vorn_blas_avx512_dtrsm_kernel_call_2}},
              {vorn_blas_avx512_dtrsm_compute_3, {vorn_blas_avx512_dtrsm_kernel_call_3}},
              {vorn_blas_avx512_dtrsm_compute_4, {vorn_blas_avx512_dtrsm_kernel_call_4}}},
    .dtrmm = {{vorn_blas_avx512_dtrmm_compute_1, {vorn_blas_avx512_dtrmm_kernel_call_1}},
              {vorn_blas_avx512_dtrmm_compute_2, {vorn_blas_avx512_dtrmm_kernel_call_2}},
              {vorn_blas_avx512_dtrmm_compute_3, {vorn_blas_avx512_dtrmm_kernel_call_3}},
              {vorn_blas_avx512_dtrmm_compute_4, {vorn_blas_avx512_dtrmm_kernel_call_4}}},
    .update_upper = {vorn_blas_avx512_dsyrk_kernel_call_a},
    .update_lower = {vorn_blas_avx512_dsyrk_kernel_call_b},
    .scale_triangle = vorn_blas_avx512_dsyrk_scale_c,
    .rank_update = vorn_blas_avx512_dsyrk_compute,
    .rank_update_prepacked = vorn_blas_avx512_dsyrk_compute_prepacked};
