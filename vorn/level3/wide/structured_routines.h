// The blocked triangular and symmetric operations on code paths 7 (avx512), 6 (avx512_zep) and
// 5 (avx2). A caller fills a descriptor as for DGEMM (routines.h), with A's triangle and unit
// diagonal in its flags, or for a rank update C's triangle in those of C. Then it calls
//
//     DSYMM           desc.driver(params, a, b, &c, nullptr, desc)
//     DTRMM, DTRSM    desc.driver(params, a, b, nullptr, nullptr, desc)
//     DGEMMT          desc.aux4(params, a, b, c, &zero, nullptr, desc)
//     DSYRK           the same, where b is A's array with the other transposition
//     DSYR2K          the same twice: A and B', then B and A' with a beta of 1
//
// If `aux4` gives NO_BUFFER, `desc.fallback` does the whole operation, both products of a DSYR2K.
// If only the second `aux4` of a DSYR2K gives it, that would add the first product twice: call
// `fallback` with a and b as for the first, a beta of 1 and Params::dsyr2k_second as `op`.
// It knows no offset, so it takes only a whole C. The drivers write into `params` and `a`, so these
// serve one call.
#pragma once

#include "level3/wide/routines.h"

namespace vorn::wide {

constexpr std::int32_t NO_BUFFER = 2;

using RewriteDiagonal = Family::Aux1;
using ScaleTriangle = Family::Aux3;
using RankUpdate = Family::Aux4;

// The upper (a) or lower (b) triangle of C := C + A * B, or A * B (b0), for two panels.
using TriangleUpdate = void(const i64* m, const i64* n, const i64* k, const double* a,
                            const double* b, double* c, const i64* ldc, const i64* offset);

// What one path has for the slots of these operations.
struct StructuredRoutines {
    struct ForSide {
        CopyBlock *symmetric_upper, *symmetric_lower, *triangular_upper, *triangular_lower;
        RewriteDiagonal *unit, *reciprocal;
    };
    struct Calls {
        KernelCall *plain, *strict = plain;
    };
    struct ForVariant {
        Compute* driver;
        Calls kernel;
    };

    ForSide left, right;
    ForVariant dtrsm[4], dtrmm[4];
    Calls update_upper, update_lower;
    ScaleTriangle* scale_triangle;
    RankUpdate *rank_update, *rank_update_prepacked;
};

extern const StructuredRoutines structured_on_path_7, structured_on_path_6, structured_on_path_5;

} // namespace vorn::wide

// Code path 7.
vorn::wide::CopyBlock vorn_blas_avx512_dsymm_copy_a_upper, vorn_blas_avx512_dsymm_copy_a_lower,
    vorn_blas_avx512_dsymm_copy_b_upper, vorn_blas_avx512_dsymm_copy_b_lower,
    vorn_blas_avx512_dtr_copy_a_upper, vorn_blas_avx512_dtr_copy_a_lower,
    vorn_blas_avx512_dtr_copy_b_upper, vorn_blas_avx512_dtr_copy_b_lower;
vorn::wide::RewriteDiagonal vorn_blas_avx512_dtrsm_diag_unit_a, vorn_blas_avx512_dtrsm_diag_unit_b,
    vorn_blas_avx512_dtrsm_diag_recip_a, vorn_blas_avx512_dtrsm_diag_recip_b;
vorn::wide::Compute vorn_blas_avx512_dtrsm_compute_1, vorn_blas_avx512_dtrsm_compute_2,
    vorn_blas_avx512_dtrsm_compute_3, vorn_blas_avx512_dtrsm_compute_4,
    vorn_blas_avx512_dtrmm_compute_1, vorn_blas_avx512_dtrmm_compute_2,
    vorn_blas_avx512_dtrmm_compute_3, vorn_blas_avx512_dtrmm_compute_4;
vorn::wide::KernelCall vorn_blas_avx512_dtrsm_kernel_call_1, vorn_blas_avx512_dtrsm_kernel_call_2,
    vorn_blas_avx512_dtrsm_kernel_call_3, vorn_blas_avx512_dtrsm_kernel_call_4,
    vorn_blas_avx512_dtrmm_kernel_call_1, vorn_blas_avx512_dtrmm_kernel_call_2,
    vorn_blas_avx512_dtrmm_kernel_call_3, vorn_blas_avx512_dtrmm_kernel_call_4,
    vorn_blas_avx512_dsyrk_kernel_call_a, vorn_blas_avx512_dsyrk_kernel_call_b;
vorn::wide::TriangleUpdate vorn_blas_avx512_dsyrk_update_a, vorn_blas_avx512_dsyrk_update_a_b0,
    vorn_blas_avx512_dsyrk_update_b, vorn_blas_avx512_dsyrk_update_b_b0;
vorn::wide::ScaleTriangle vorn_blas_avx512_dsyrk_scale_c;
vorn::wide::RankUpdate vorn_blas_avx512_dsyrk_compute, vorn_blas_avx512_dsyrk_compute_prepacked;

// Code path 6.
vorn::wide::CopyBlock vorn_blas_avx512_zep_dsymm_copy_a_upper,
    vorn_blas_avx512_zep_dsymm_copy_a_lower, vorn_blas_avx512_zep_dsymm_copy_b_upper,
    vorn_blas_avx512_zep_dsymm_copy_b_lower, vorn_blas_avx512_zep_dtr_copy_a_upper,
    vorn_blas_avx512_zep_dtr_copy_a_lower, vorn_blas_avx512_zep_dtr_copy_b_upper,
    vorn_blas_avx512_zep_dtr_copy_b_lower;
vorn::wide::RewriteDiagonal vorn_blas_avx512_zep_dtrsm_diag_unit_a,
    vorn_blas_avx512_zep_dtrsm_diag_unit_b, vorn_blas_avx512_zep_dtrsm_diag_recip_a,
    vorn_blas_avx512_zep_dtrsm_diag_recip_b;
vorn::wide::Compute vorn_blas_avx512_zep_dtrsm_compute_1, vorn_blas_avx512_zep_dtrsm_compute_2,
    vorn_blas_avx512_zep_dtrsm_compute_3, vorn_blas_avx512_zep_dtrsm_compute_4,
    vorn_blas_avx512_zep_dtrmm_compute_1, vorn_blas_avx512_zep_dtrmm_compute_2,
    vorn_blas_avx512_zep_dtrmm_compute_3, vorn_blas_avx512_zep_dtrmm_compute_4;
vorn::wide::KernelCall vorn_blas_avx512_zep_dtrsm_kernel_call_1,
    vorn_blas_avx512_zep_dtrsm_kernel_call_2, vorn_blas_avx512_zep_dtrsm_kernel_call_3,
    vorn_blas_avx512_zep_dtrsm_kernel_call_4, vorn_blas_avx512_zep_dtrmm_kernel_call_1,
    vorn_blas_avx512_zep_dtrmm_kernel_call_2, vorn_blas_avx512_zep_dtrmm_kernel_call_3,
    vorn_blas_avx512_zep_dtrmm_kernel_call_4, vorn_blas_avx512_zep_dsyrk_kernel_call_a,
    vorn_blas_avx512_zep_dsyrk_kernel_call_b;
vorn::wide::TriangleUpdate vorn_blas_avx512_zep_dsyrk_update_a,
    vorn_blas_avx512_zep_dsyrk_update_a_b0, vorn_blas_avx512_zep_dsyrk_update_b,
    vorn_blas_avx512_zep_dsyrk_update_b_b0;
vorn::wide::ScaleTriangle vorn_blas_avx512_zep_dsyrk_scale_c;
vorn::wide::RankUpdate vorn_blas_avx512_zep_dsyrk_compute,
    vorn_blas_avx512_zep_dsyrk_compute_prepacked;

// Code path 5.
vorn::wide::CopyBlock vorn_blas_avx2_dsymm_copya_upper, vorn_blas_avx2_dsymm_copya_lower,
    vorn_blas_avx2_dsymm_copyb_upper, vorn_blas_avx2_dsymm_copyb_lower,
    vorn_blas_avx2_dtr_copya_upper, vorn_blas_avx2_dtr_copya_lower, vorn_blas_avx2_dtr_copyb_upper,
    vorn_blas_avx2_dtr_copyb_lower;
vorn::wide::RewriteDiagonal vorn_blas_avx2_dtr_diaga_unit, vorn_blas_avx2_dtr_diagb_unit,
    vorn_blas_avx2_dtrsm_diaga_recip, vorn_blas_avx2_dtrsm_diagb_recip;
vorn::wide::Compute vorn_blas_avx2_dtrsm_kernel_callback_1, vorn_blas_avx2_dtrsm_kernel_callback_2,
    vorn_blas_avx2_dtrsm_kernel_callback_3, vorn_blas_avx2_dtrsm_kernel_callback_4,
    vorn_blas_avx2_dtrmm_kernel_callback_1, vorn_blas_avx2_dtrmm_kernel_callback_2,
    vorn_blas_avx2_dtrmm_kernel_callback_3, vorn_blas_avx2_dtrmm_kernel_callback_4;
vorn::wide::KernelCall vorn_blas_avx2_dtrsm_kernel_call_1, vorn_blas_avx2_dtrsm_kernel_call_2,
    vorn_blas_avx2_dtrsm_kernel_call_3, vorn_blas_avx2_dtrsm_kernel_call_4,
    vorn_blas_avx2_dtrsm_kernel_call_1_strict, vorn_blas_avx2_dtrsm_kernel_call_2_strict,
    vorn_blas_avx2_dtrsm_kernel_call_3_strict, vorn_blas_avx2_dtrsm_kernel_call_4_strict,
    vorn_blas_avx2_dtrmm_kernel_call_1, vorn_blas_avx2_dtrmm_kernel_call_2,
    vorn_blas_avx2_dtrmm_kernel_call_3, vorn_blas_avx2_dtrmm_kernel_call_4,
    vorn_blas_avx2_dtrmm_kernel_call_1_strict, vorn_blas_avx2_dtrmm_kernel_call_2_strict,
    vorn_blas_avx2_dtrmm_kernel_call_3_strict, vorn_blas_avx2_dtrmm_kernel_call_4_strict,
    vorn_blas_avx2_dsyrk_kernel_call_a, vorn_blas_avx2_dsyrk_kernel_call_b,
    vorn_blas_avx2_dsyrk_kernel_call_a_strict, vorn_blas_avx2_dsyrk_kernel_call_b_strict;
vorn::wide::TriangleUpdate vorn_blas_avx2_dsyrk_update_a, vorn_blas_avx2_dsyrk_update_a_b0,
    vorn_blas_avx2_dsyrk_update_b, vorn_blas_avx2_dsyrk_update_b_b0,
    vorn_blas_avx2_dsyrk_update_a_strict, vorn_blas_avx2_dsyrk_update_a_b0_strict,
    vorn_blas_avx2_dsyrk_update_b_strict, vorn_blas_avx2_dsyrk_update_b_b0_strict;
vorn::wide::ScaleTriangle vorn_blas_avx2_dsyrk_scale_triangle;
vorn::wide::RankUpdate vorn_blas_avx2_dsyrk_block_callback,
    vorn_blas_avx2_dsyrk_block_callback_prepacked;
