// The framework's routines for code path 5.
#include "level3/wide/compute.h"
#include "level3/wide/descriptor.h"
#include "level3/wide/driver.h"
#include "level3/wide/plan.h"
#include "level3/wide/small.h"
#include "level3/xdgemm.h"

using namespace vorn;
using namespace vorn::wide;

void vorn_blas_avx2_xdgemm(const char* transa, const char* transb, const i64* m, const i64* n,
                           const i64* k, const double* alpha, const double* a, const i64* lda,
                           const double* b, const i64* ldb, const double* beta, double* c,
                           const i64* ldc) {
    xdgemm<Path5>(transa, transb, m, n, k, alpha, a, lda, b, ldb, beta, c, ldc);
}

void vorn_blas_avx2_dgemm_init_blocking(Blocking& blocking) {
    init_blocking<Path5>(blocking);
}

std::int32_t vorn_blas_avx2_dgemm_blocking_finish(Blocking* blocking) {
    return blocking_finish<Path5>(*blocking);
}

void vorn_blas_avx2_l3_init_desc(const Params& params, const Matrix& a, const Matrix& b,
                                 const Matrix*, const Blocking& blocking, Desc& desc) {
    init_desc<Path5>(params, a, b, blocking, desc);
}

void vorn_blas_avx2_l3_init_workspace(const Matrix& a, const Matrix& b, const Blocking& blocking,
                                      Plan& result) {
    result = plan<Path5>(Form::gemm, a, b, blocking);
}

i64 vorn_blas_avx2_l3_init_workspace_trsm(std::int32_t side, const Matrix& a, const Matrix& b,
                                          const Blocking& blocking, Plan& result) {
    result = plan<Path5>(side ? Form::trsm_right : Form::trsm_left, a, b, blocking);
    return result.a_panel.rows_total;
}

std::int32_t vorn_blas_avx2_l3_buffer_alloc(Plan& plan) {
    return buffer_alloc<Path5>(plan);
}

std::int32_t vorn_blas_avx2_l3_workspace_alloc_placed(Plan& plan) {
    return buffer_alloc_sized<Path5>(plan);
}

i64 vorn_blas_avx2_l3_buffer_size(Plan& plan) {
    return buffer_size<Path5>(plan);
}

std::int32_t vorn_blas_avx2_l3_buffer_attach(void* block, Plan& plan) {
    return buffer_attach<Path5>(block, plan);
}

void vorn_blas_avx2_l3_workspace_free(Plan& plan) {
    buffer_release(plan);
}

void vorn_blas_avx2_l3_scale_c_callback(const Matrix& c, const double* beta) {
    scale_c(vorn_blas_avx2_dgemm_scale_c, c, beta);
}

VORN_BIND_COPY_A(vorn_blas_avx2_dgemm_bind_copyan, vorn_blas_avx2_dgemm_copyan)
VORN_BIND_COPY_A(vorn_blas_avx2_dgemm_bind_copyat, vorn_blas_avx2_dgemm_copyat)
VORN_BIND_COPY_B(vorn_blas_avx2_dgemm_bind_copybn, vorn_blas_avx2_dgemm_copybn)
VORN_BIND_COPY_B(vorn_blas_avx2_dgemm_bind_copybt, vorn_blas_avx2_dgemm_copybt)

VORN_WIDE_KERNEL_CALL(vorn_blas_avx2_dgemm_kernel_cb, vorn_blas_avx2_dgemm_kernel_12x4_b0,
                      vorn_blas_avx2_dgemm_kernel_12x4_b1)
VORN_WIDE_KERNEL_CALL(vorn_blas_avx2_dgemm_kernel_cb_strict,
                      vorn_blas_avx2_dgemm_kernel_12x4_b0_strict,
                      vorn_blas_avx2_dgemm_kernel_12x4_b1_strict)

std::int32_t vorn_blas_avx2_dgemm_kernel_callback(Params& params, Matrix& a, const Matrix& b,
                                                  const Matrix* c, Plan* plan, const Desc& desc) {
    compute(params, a, b, *c, plan, Path5::block_plan, desc);
    return 0;
}

std::int32_t vorn_blas_avx2_dgemm_kernel_callback_prepacked(Params& params, Matrix& a,
                                                            const Matrix& b, const Matrix* c,
                                                            Plan* plan, const Desc& desc) {
    compute_prepacked(params, a, b, *c, *plan, desc);
    return 0;
}

std::int32_t vorn_blas_avx2_dgemm_unpacked(Params& params, Matrix& a, const Matrix& b,
                                           const Matrix* c, Plan*, const Desc&) {
    unpacked<Path5>(params, a, b, *c);
    return 0;
}

void vorn_blas_avx2_l3_small(const Params& params, const Matrix& a, const Matrix& b,
                             const Matrix* c) {
    l3_small<Path5>(params, a, b, c);
}
