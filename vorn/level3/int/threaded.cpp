// The threaded routines for both widths, on this processor's code path.
#include "level3/int/layer.h"
#include "level3/int/threads.h"

using namespace vorn;

void vorn_blas_gemm_s8u8s32_plan_avx512(const Params& params, const Matrix& a, const Matrix& b,
                                        const Matrix& c, Plan& plan) {
    plan_avx512<Dispatched<S8U8>>(params, a, b, c, plan);
}

void vorn_blas_gemm_s8u8s32_plan_avx512_zep(const Params& params, const Matrix& a, const Matrix& b,
                                            const Matrix& c, Plan& plan) {
    plan_avx512_zep<Dispatched<S8U8>>(params, a, b, c, plan);
}

void vorn_blas_gemm_s8u8s32_work_mode4(const Params& params, const Matrix& a, const Matrix& b,
                                       const Matrix& c, const Plan& plan, const IntDesc& desc) {
    work_mode4<Dispatched<S8U8>>(params, a, b, c, plan, desc);
}

template void gemm_omp_driver_v2<Dispatched<S8U8>>(Params, Matrix, Matrix, Matrix, Plan);

void vorn_blas_gemm_s16s16s32_plan_avx512(const Params& params, const Matrix& a, const Matrix& b,
                                          const Matrix& c, Plan& plan) {
    plan_avx512<Dispatched<S16S16>>(params, a, b, c, plan);
}

void vorn_blas_gemm_s16s16s32_plan_avx512_zep(const Params& params, const Matrix& a,
                                              const Matrix& b, const Matrix& c, Plan& plan) {
    plan_avx512_zep<Dispatched<S16S16>>(params, a, b, c, plan);
}

void vorn_blas_gemm_s16s16s32_work_mode4(const Params& params, const Matrix& a, const Matrix& b,
                                         const Matrix& c, const Plan& plan, const IntDesc& desc) {
    work_mode4<Dispatched<S16S16>>(params, a, b, c, plan, desc);
}

template void gemm_omp_driver_v2<Dispatched<S16S16>>(Params, Matrix, Matrix, Matrix, Plan);
