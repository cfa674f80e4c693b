// The blocked triangular and symmetric operations on code path 5.
#include "level3/wide/dtrsm_recursive.h"
#include "level3/wide/paths.h"
#include "level3/wide/rank_update.h"
#include "level3/wide/structured_copy.h"
#include "level3/wide/triangular.h"

using namespace vorn;
using namespace vorn::wide;

namespace {

struct Path : Path5 {
    static constexpr i64 narrow_b = 192;
    static constexpr auto copyan = vorn_blas_avx2_dgemm_copyan;
    static constexpr auto copyat = vorn_blas_avx2_dgemm_copyat;
    static constexpr auto copybn = vorn_blas_avx2_dgemm_copybn;
    static constexpr auto copybt = vorn_blas_avx2_dgemm_copybt;
    static constexpr auto b0 = vorn_blas_avx2_dgemm_kernel_12x4_b0;
    static constexpr auto b1 = vorn_blas_avx2_dgemm_kernel_12x4_b1;
    static constexpr auto dividing_dtrsm = vorn_blas_avx2_dtrsm_recursive_driver;
};

struct StrictPath : Path {
    static constexpr auto b0 = vorn_blas_avx2_dgemm_kernel_12x4_b0_strict;
    static constexpr auto b1 = vorn_blas_avx2_dgemm_kernel_12x4_b1_strict;
};

} // namespace

VORN_STRUCTURED_COPY(vorn_blas_avx2_dsymm_copya_upper, symmetric_copy<Path, Side::left, true>)
VORN_STRUCTURED_COPY(vorn_blas_avx2_dsymm_copya_lower, symmetric_copy<Path, Side::left, false>)
VORN_STRUCTURED_COPY(vorn_blas_avx2_dsymm_copyb_upper, symmetric_copy<Path, Side::right, true>)
VORN_STRUCTURED_COPY(vorn_blas_avx2_dsymm_copyb_lower, symmetric_copy<Path, Side::right, false>)

VORN_STRUCTURED_COPY(vorn_blas_avx2_dtr_copya_upper, triangular_copy<Path, Side::left, false>)
VORN_STRUCTURED_COPY(vorn_blas_avx2_dtr_copya_lower, triangular_copy<Path, Side::left, true>)
VORN_STRUCTURED_COPY(vorn_blas_avx2_dtr_copyb_upper, triangular_copy<Path, Side::right, true>)
VORN_STRUCTURED_COPY(vorn_blas_avx2_dtr_copyb_lower, triangular_copy<Path, Side::right, false>)

VORN_DIAGONAL(vorn_blas_avx2_dtr_diaga_unit, Path::m_r, unit)
VORN_DIAGONAL(vorn_blas_avx2_dtr_diagb_unit, Path::n_r, unit)
VORN_DIAGONAL(vorn_blas_avx2_dtrsm_diaga_recip, Path::m_r, negative_quotient)
VORN_DIAGONAL(vorn_blas_avx2_dtrsm_diagb_recip, Path::n_r, negative_quotient)

VORN_DTRSM_COMPUTE(vorn_blas_avx2_dtrsm_kernel_callback_1, Path, 1)
VORN_DTRSM_COMPUTE(vorn_blas_avx2_dtrsm_kernel_callback_2, Path, 2)
VORN_DTRSM_COMPUTE(vorn_blas_avx2_dtrsm_kernel_callback_3, Path, 3)
VORN_DTRSM_COMPUTE(vorn_blas_avx2_dtrsm_kernel_callback_4, Path, 4)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrsm_kernel_call_1, vorn_blas_avx2_dtrsm_kernel_1)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrsm_kernel_call_2, vorn_blas_avx2_dtrsm_kernel_2)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrsm_kernel_call_3, vorn_blas_avx2_dtrsm_kernel_3)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrsm_kernel_call_4, vorn_blas_avx2_dtrsm_kernel_4)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrsm_kernel_call_1_strict,
                            vorn_blas_avx2_dtrsm_kernel_1_strict)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrsm_kernel_call_2_strict,
                            vorn_blas_avx2_dtrsm_kernel_2_strict)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrsm_kernel_call_3_strict,
                            vorn_blas_avx2_dtrsm_kernel_3_strict)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrsm_kernel_call_4_strict,
                            vorn_blas_avx2_dtrsm_kernel_4_strict)

VORN_DTRMM_COMPUTE(vorn_blas_avx2_dtrmm_kernel_callback_1, Path, 1)
VORN_DTRMM_COMPUTE(vorn_blas_avx2_dtrmm_kernel_callback_2, Path, 2)
VORN_DTRMM_COMPUTE(vorn_blas_avx2_dtrmm_kernel_callback_3, Path, 3)
VORN_DTRMM_COMPUTE(vorn_blas_avx2_dtrmm_kernel_callback_4, Path, 4)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrmm_kernel_call_1, vorn_blas_avx2_dtrmm_kernel_1)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrmm_kernel_call_2, vorn_blas_avx2_dtrmm_kernel_2)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrmm_kernel_call_3, vorn_blas_avx2_dtrmm_kernel_3)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrmm_kernel_call_4, vorn_blas_avx2_dtrmm_kernel_4)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrmm_kernel_call_1_strict,
                            vorn_blas_avx2_dtrmm_kernel_1_strict)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrmm_kernel_call_2_strict,
                            vorn_blas_avx2_dtrmm_kernel_2_strict)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrmm_kernel_call_3_strict,
                            vorn_blas_avx2_dtrmm_kernel_3_strict)
VORN_TRIANGULAR_KERNEL_CALL(vorn_blas_avx2_dtrmm_kernel_call_4_strict,
                            vorn_blas_avx2_dtrmm_kernel_4_strict)

VORN_TRIANGLE_UPDATE(vorn_blas_avx2_dsyrk_update_a, Path, true, true)
VORN_TRIANGLE_UPDATE(vorn_blas_avx2_dsyrk_update_a_b0, Path, true, false)
VORN_TRIANGLE_UPDATE(vorn_blas_avx2_dsyrk_update_b, Path, false, true)
VORN_TRIANGLE_UPDATE(vorn_blas_avx2_dsyrk_update_b_b0, Path, false, false)
VORN_TRIANGLE_KERNEL_CALL(vorn_blas_avx2_dsyrk_kernel_call_a, vorn_blas_avx2_dsyrk_update_a_b0,
                          vorn_blas_avx2_dsyrk_update_a)
VORN_TRIANGLE_KERNEL_CALL(vorn_blas_avx2_dsyrk_kernel_call_b, vorn_blas_avx2_dsyrk_update_b_b0,
                          vorn_blas_avx2_dsyrk_update_b)

VORN_TRIANGLE_UPDATE(vorn_blas_avx2_dsyrk_update_a_strict, StrictPath, true, true)
VORN_TRIANGLE_UPDATE(vorn_blas_avx2_dsyrk_update_a_b0_strict, StrictPath, true, false)
VORN_TRIANGLE_UPDATE(vorn_blas_avx2_dsyrk_update_b_strict, StrictPath, false, true)
VORN_TRIANGLE_UPDATE(vorn_blas_avx2_dsyrk_update_b_b0_strict, StrictPath, false, false)
VORN_TRIANGLE_KERNEL_CALL(vorn_blas_avx2_dsyrk_kernel_call_a_strict,
                          vorn_blas_avx2_dsyrk_update_a_b0_strict,
                          vorn_blas_avx2_dsyrk_update_a_strict)
VORN_TRIANGLE_KERNEL_CALL(vorn_blas_avx2_dsyrk_kernel_call_b_strict,
                          vorn_blas_avx2_dsyrk_update_b_b0_strict,
                          vorn_blas_avx2_dsyrk_update_b_strict)

void vorn_blas_avx2_dsyrk_scale_triangle(const Matrix& c, const double* beta, const i64* offset) {
    scale_triangle(vorn_blas_avx2_dgemm_scale_c, c, beta, *offset);
}

std::int32_t vorn_blas_avx2_dsyrk_block_callback(Params& params, const Matrix& a, const Matrix& b,
                                                 const Matrix& c, const i64* offset, Plan* plan,
                                                 const Desc& desc) {
    return rank_update(params, a, b, c, offset, plan, Path::block_plan, desc);
}

std::int32_t vorn_blas_avx2_dsyrk_block_callback_prepacked(Params& params, const Matrix& a,
                                                           const Matrix& b, const Matrix& c,
                                                           const i64* offset, Plan* plan,
                                                           const Desc& desc) {
    return rank_update_prepacked(params, a, b, c, offset, *plan, desc);
}

constinit const StructuredRoutines vorn::wide::structured_on_path_5{
    .left = {vorn_blas_avx2_dsymm_copya_upper, vorn_blas_avx2_dsymm_copya_lower,
             vorn_blas_avx2_dtr_copya_upper, vorn_blas_avx2_dtr_copya_lower,
             vorn_blas_avx2_dtr_diaga_unit, vorn_blas_avx2_dtrsm_diaga_recip},
    .right = {vorn_blas_avx2_dsymm_copyb_upper, vorn_blas_avx2_dsymm_copyb_lower,
              vorn_blas_avx2_dtr_copyb_upper, vorn_blas_avx2_dtr_copyb_lower,
              vorn_blas_avx2_dtr_diagb_unit, vorn_blas_avx2_dtrsm_diagb_recip},
    .dtrsm = {{vorn_blas_avx2_dtrsm_kernel_callback_1,
               {vorn_blas_avx2_dtrsm_kernel_call_1, vorn_blas_avx2_dtrsm_kernel_call_1_strict}},
              {vorn_blas_avx2_dtrsm_kernel_callback_2,
               {vorn_blas_avx2_dtrsm_kernel_call_2, vorn_blas_avx2_dtrsm_kernel_call_2_strict}},
              {vorn_blas_avx2_dtrsm_kernel_callback_3,
               {vorn_blas_avx2_dtrsm_kernel_call_3, vorn_blas_avx2_dtrsm_kernel_call_3_strict}},
              {vorn_blas_avx2_dtrsm_kernel_callback_4,
               {vorn_blas_avx2_dtrsm_kernel_call_4, vorn_blas_avx2_dtrsm_kernel_call_4_strict}}},
    .dtrmm = {{vorn_blas_avx2_dtrmm_kernel_callback_1,
               {vorn_blas_avx2_dtrmm_kernel_call_1, vorn_blas_avx2_dtrmm_kernel_call_1_strict}},
              {vorn_blas_avx2_dtrmm_kernel_callback_2,
               {vorn_blas_avx2_dtrmm_kernel_call_2, vorn_blas_avx2_dtrmm_kernel_call_2_strict}},
              {vorn_blas_avx2_dtrmm_kernel_callback_3,
               {vorn_blas_avx2_dtrmm_kernel_call_3, vorn_blas_avx2_dtrmm_kernel_call_3_strict}},
              {vorn_blas_avx2_dtrmm_kernel_callback_4,
               {vorn_blas_avx2_dtrmm_kernel_call_4, vorn_blas_avx2_dtrmm_kernel_call_4_strict}}},
    .update_upper = {vorn_blas_avx2_dsyrk_kernel_call_a, vorn_blas_avx2_dsyrk_kernel_call_a_strict},
    .update_lower = {vorn_blas_avx2_dsyrk_kernel_call_b, vorn_blas_avx2_dsyrk_kernel_call_b_strict},
    .scale_triangle = vorn_blas_avx2_dsyrk_scale_triangle,
    .rank_update = vorn_blas_avx2_dsyrk_block_callback,
    .rank_update_prepacked = vorn_blas_avx2_dsyrk_block_callback_prepacked};
