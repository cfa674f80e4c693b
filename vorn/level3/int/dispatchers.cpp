#include "level3/int/dispatchers.h"

#include "level3/dispatch.h"

using namespace vorn;

void vorn_blas_xgemv_s8u8s32(const char* trans, const char* offsetc, const i64* m, const i64* n,
                             const float* alpha, const void* a, const i64* lda,
                             const std::int8_t* ao, const void* x, const i64* incx,
                             const std::int8_t* xo, const float* beta, std::int32_t* y,
                             const i64* incy, const std::int32_t* co, i64 shape) {
    static Xgemv* const routine = dispatch<Xgemv>({.avx512 = vorn_blas_avx512_xgemv_s8u8s32,
                                                   .avx512_zep = vorn_blas_avx512_zep_xgemv_s8u8s32,
                                                   .avx2 = vorn_blas_avx2_xgemv_s8u8s32,
                                                   .avx = vorn_blas_avx_xgemv_s8u8s32,
                                                   .sse42 = vorn_blas_sse42_xgemv_s8u8s32,
                                                   .ssse3 = vorn_blas_ssse3_xgemv_s8u8s32,
                                                   .generic = vorn_blas_generic_xgemv_s8u8s32,
                                                   .repro = vorn_blas_repro_xgemv_s8u8s32});
    routine(trans, offsetc, m, n, alpha, a, lda, ao, x, incx, xo, beta, y, incy, co, shape);
}

int vorn_blas_gemm_s8u8s32_kernel_kind() {
    static KernelKind* const routine =
        dispatch<KernelKind>({.avx512 = vorn_blas_avx512_gemm_s8u8s32_kernel_kind,
                              .avx512_zep = vorn_blas_avx512_zep_gemm_s8u8s32_kernel_kind,
                              .avx2 = vorn_blas_avx2_gemm_s8u8s32_kernel_kind,
                              .avx = vorn_blas_avx_gemm_s8u8s32_kernel_kind,
                              .sse42 = vorn_blas_sse42_gemm_s8u8s32_kernel_kind,
                              .ssse3 = vorn_blas_ssse3_gemm_s8u8s32_kernel_kind,
                              .generic = vorn_blas_generic_gemm_s8u8s32_kernel_kind,
                              .repro = vorn_blas_repro_gemm_s8u8s32_kernel_kind});
    return routine();
}

// A path has native kernels for both widths or for none.
int vorn_blas_gemm_s16s16s32_kernel_kind() {
    return vorn_blas_gemm_s8u8s32_kernel_kind();
}

std::int32_t vorn_blas_gemm_s8u8s32_set_blocking(const Plan& plan, Blocking& blocking) {
    static SetBlocking* const routine =
        dispatch<SetBlocking>({.avx512 = vorn_blas_avx512_gemm_s8u8s32_set_blocking,
                               .avx512_zep = vorn_blas_avx512_zep_gemm_s8u8s32_set_blocking,
                               .avx2 = vorn_blas_avx2_gemm_s8u8s32_set_blocking,
                               .avx = vorn_blas_avx_gemm_s8u8s32_set_blocking,
                               .sse42 = vorn_blas_sse42_gemm_s8u8s32_set_blocking,
                               .ssse3 = vorn_blas_ssse3_gemm_s8u8s32_set_blocking,
                               .generic = vorn_blas_generic_gemm_s8u8s32_set_blocking,
                               .repro = vorn_blas_repro_gemm_s8u8s32_set_blocking});
    return routine(plan, blocking);
}

std::int32_t vorn_blas_gemm_s16s16s32_set_blocking(const Plan& plan, Blocking& blocking) {
    static SetBlocking* const routine =
        dispatch<SetBlocking>({.avx512 = vorn_blas_avx512_gemm_s16s16s32_set_blocking,
                               .avx512_zep = vorn_blas_avx512_zep_gemm_s16s16s32_set_blocking,
                               .avx2 = vorn_blas_avx2_gemm_s8u8s32_set_blocking,
                               .avx = vorn_blas_avx_gemm_s8u8s32_set_blocking,
                               .sse42 = vorn_blas_sse42_gemm_s8u8s32_set_blocking,
                               .ssse3 = vorn_blas_ssse3_gemm_s8u8s32_set_blocking,
                               .generic = vorn_blas_generic_gemm_s8u8s32_set_blocking,
                               .repro = vorn_blas_repro_gemm_s8u8s32_set_blocking});
    return routine(plan, blocking);
}

void vorn_blas_gemm_s8u8s32_init_kernel_desc(const Params& params, const Matrix& a, const Matrix& b,
                                             const Matrix& c, const Blocking& blocking,
                                             IntDesc& desc) {
    static InitKernelDesc* const routine =
        dispatch<InitKernelDesc>({.avx512 = vorn_blas_avx512_gemm_s8u8s32_init_kernel_desc,
                                  .avx512_zep = vorn_blas_avx512_zep_gemm_s8u8s32_init_kernel_desc,
                                  .avx2 = vorn_blas_avx2_gemm_s8u8s32_init_kernel_desc,
                                  .avx = vorn_blas_avx_gemm_s8u8s32_init_kernel_desc,
                                  .sse42 = vorn_blas_sse42_gemm_s8u8s32_init_kernel_desc,
                                  .ssse3 = vorn_blas_ssse3_gemm_s8u8s32_init_kernel_desc,
                                  .generic = vorn_blas_generic_gemm_s8u8s32_init_kernel_desc,
                                  .repro = vorn_blas_repro_gemm_s8u8s32_init_kernel_desc});
    routine(params, a, b, c, blocking, desc);
}

void vorn_blas_gemm_s16s16s32_init_kernel_desc(const Params& params, const Matrix& a,
                                               const Matrix& b, const Matrix& c,
                                               const Blocking& blocking, IntDesc& desc) {
    static InitKernelDesc* const routine = dispatch<InitKernelDesc>(
        {.avx512 = vorn_blas_avx512_gemm_s16s16s32_init_kernel_desc,
         .avx512_zep = vorn_blas_avx512_zep_gemm_s16s16s32_init_kernel_desc,
         .avx2 = vorn_blas_avx2_gemm_s16s16s32_init_kernel_desc,
         .avx = vorn_blas_avx_gemm_s16s16s32_init_kernel_desc,
         .sse42 = vorn_blas_sse42_gemm_s16s16s32_init_kernel_desc,
         .ssse3 = vorn_blas_ssse3_gemm_s8u8s32_init_kernel_desc,
         .generic = vorn_blas_generic_gemm_s8u8s32_init_kernel_desc,
         .repro = vorn_blas_repro_gemm_s8u8s32_init_kernel_desc});
    routine(params, a, b, c, blocking, desc);
}

void vorn_blas_gemm_s8u8s32_init_copy(const Matrix& a, const Matrix& b, const Blocking& blocking,
                                      Work& work) {
    static InitCopy* const routine =
        dispatch<InitCopy>({.avx512 = vorn_blas_avx512_gemm_s8u8s32_init_copy,
                            .avx512_zep = vorn_blas_avx512_zep_gemm_s8u8s32_init_copy,
                            .avx2 = vorn_blas_avx2_gemm_s8u8s32_init_copy,
                            .avx = vorn_blas_avx_gemm_s8u8s32_init_copy,
                            .sse42 = vorn_blas_sse42_gemm_s8u8s32_init_copy,
                            .ssse3 = vorn_blas_ssse3_gemm_s8u8s32_init_copy,
                            .generic = vorn_blas_generic_gemm_s8u8s32_init_copy,
                            .repro = vorn_blas_repro_gemm_s8u8s32_init_copy});
    routine(a, b, blocking, work);
}

void vorn_blas_gemm_s16s16s32_init_copy(const Matrix& a, const Matrix& b, const Blocking& blocking,
                                        Work& work) {
    static InitCopy* const routine =
        dispatch<InitCopy>({.avx512 = vorn_blas_avx512_gemm_s16s16s32_init_copy,
                            .avx512_zep = vorn_blas_avx512_zep_gemm_s16s16s32_init_copy,
                            .avx2 = vorn_blas_avx2_gemm_s16s16s32_init_copy,
                            .avx = vorn_blas_avx_gemm_s16s16s32_init_copy,
                            .sse42 = vorn_blas_avx_gemm_s16s16s32_init_copy,
                            .ssse3 = vorn_blas_ssse3_gemm_s8u8s32_init_copy,
                            .generic = vorn_blas_generic_gemm_s8u8s32_init_copy,
                            .repro = vorn_blas_repro_gemm_s8u8s32_init_copy});
    routine(a, b, blocking, work);
}
