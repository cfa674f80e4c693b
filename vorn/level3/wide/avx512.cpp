// The framework's routines for code path 7.
#include "level3/wide/compute.h"
#include "level3/wide/descriptor.h"
#include "level3/wide/driver.h"
#include "level3/wide/plan.h"
#include "level3/wide/small.h"
#include "level3/xdgemm.h"

using namespace vorn;
using namespace vorn::wide;

void vorn_blas_avx512_xdgemm(const char* transa, const char* transb, const i64* m, const i64* n,
                             const i64* k, const double* alpha, const double* a, const i64* lda,
                             const double* b, const i64* ldb, const double* beta, double* c,
                             const i64* ldc) {
    xdgemm<Path7>(transa, transb, m, n, k, alpha, a, lda, b, ldb, beta, c, ldc);
}

void vorn_blas_avx512_dgemm_init_blocking(Blocking& blocking) {
    init_blocking<Path7>(blocking);
}

std::int32_t vorn_blas_avx512_dgemm_blocking_finish(Blocking* blocking) {
    return blocking_finish<Path7>(*blocking);
}

void vorn_blas_avx512_l3_init_desc(const Params& params, const Matrix& a, const Matrix& b,
                                   const Matrix*, const Blocking& blocking, Desc& desc) {
    init_desc<Path7>(params, a, b, blocking, desc);
}

void vorn_blas_avx512_l3_block_plan(const Matrix& a, const Matrix& b, const Blocking& blocking,
                                    Plan& result) {
    result = plan<Path7>(Form::gemm, a, b, blocking);
}

i64 vorn_blas_avx512_l3_block_plan_trsm(std::int32_t side, const Matrix& a, const Matrix& b,
                                        const Blocking& blocking, Plan& result) {
    result = plan<Path7>(side ? Form::trsm_right : Form::trsm_left, a, b, blocking);
    return result.a_panel.rows_total;
}

std::int32_t vorn_blas_avx512_l3_buffer_alloc(Plan& plan) {
    return buffer_alloc<Path7>(plan);
}

std::int32_t vorn_blas_avx512_l3_buffer_alloc_sized(Plan& plan) {
    return buffer_alloc_sized<Path7>(plan);
}

i64 vorn_blas_avx512_l3_buffer_size(Plan& plan) {
    return buffer_size<Path7>(plan);
}

std::int32_t vorn_blas_avx512_l3_buffer_attach(void* block, Plan& plan) {
    return buffer_attach<Path7>(block, plan);
}

void vorn_blas_avx512_l3_buffer_release(Plan& plan) {
    buffer_release(plan);
}

void vorn_blas_avx512_l3_scale_c(const Matrix& c, const double* beta) {
    scale_c(vorn_blas_avx512_dgemm_scale_c, c, beta);
}

VORN_BIND_COPY_A(vorn_blas_avx512_dgemm_bind_copyan, vorn_blas_avx512_dgemm_copyan)
VORN_BIND_COPY_A(vorn_blas_avx512_dgemm_bind_copyat, vorn_blas_avx512_dgemm_copyat)
VORN_BIND_COPY_B(vorn_blas_avx512_dgemm_bind_copybn, vorn_blas_avx512_dgemm_copybn)
VORN_BIND_COPY_B(vorn_blas_avx512_dgemm_bind_copybt, vorn_blas_avx512_dgemm_copybt)

VORN_WIDE_KERNEL_CALL(vorn_blas_avx512_dgemm_kernel_call, vorn_blas_avx512_dgemm_kernel_24x8_b0,
                      vorn_blas_avx512_dgemm_kernel_24x8_b1)

std::int32_t vorn_blas_avx512_dgemm_compute(Params& params, Matrix& a, const Matrix& b,
                                            const Matrix* c, Plan* plan, const Desc& desc) {
    compute(params, a, b, *c, plan, Path7::block_plan, desc);
    return 0;
}

std::int32_t vorn_blas_avx512_dgemm_compute_prepacked(Params& params, Matrix& a, const Matrix& b,
                                                      const Matrix* c, Plan* plan,
                                                      const Desc& desc) {
    compute_prepacked(params, a, b, *c, *plan, desc);
    return 0;
}

std::int32_t vorn_blas_avx512_dgemm_unpacked(Params& params, Matrix& a, const Matrix& b,
                                             const Matrix* c, Plan*, const Desc&) {
    unpacked<Path7>(params, a, b, *c);
    return 0;
}

void vorn_blas_avx512_l3_small(const Params& params, const Matrix& a, const Matrix& b,
                               const Matrix* c) {
    l3_small<Path7>(params, a, b, c);
}
