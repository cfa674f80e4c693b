// The code paths without native kernels. Their integer products run through double precision, so
// only the kernel kind is ever asked for.
#include "level3/int/paths/instances.h"

using namespace vorn;

#define VORN_NO_KERNELS(kernel_kind, set_blocking, init_kernel_desc, init_copy, xgemv)             \
    int kernel_kind() {                                                                            \
        return through_doubles;                                                                    \
    }                                                                                              \
    std::int32_t set_blocking(const Plan&, Blocking&) {                                            \
        return 0;                                                                                  \
    }                                                                                              \
    void init_kernel_desc(const Params&, const Matrix&, const Matrix&, const Matrix&,              \
                          const Blocking&, IntDesc&) {}                                            \
    void init_copy(const Matrix&, const Matrix&, const Blocking&, Work&) {}                        \
    VORN_EMPTY_XGEMV(xgemv)

VORN_NO_KERNELS(vorn_blas_ssse3_gemm_s8u8s32_kernel_kind, vorn_blas_ssse3_gemm_s8u8s32_set_blocking,
                vorn_blas_ssse3_gemm_s8u8s32_init_kernel_desc,
                vorn_blas_ssse3_gemm_s8u8s32_init_copy, vorn_blas_ssse3_xgemv_s8u8s32)
VORN_NO_KERNELS(vorn_blas_generic_gemm_s8u8s32_kernel_kind,
                vorn_blas_generic_gemm_s8u8s32_set_blocking,
                vorn_blas_generic_gemm_s8u8s32_init_kernel_desc,
                vorn_blas_generic_gemm_s8u8s32_init_copy, vorn_blas_generic_xgemv_s8u8s32)
VORN_NO_KERNELS(vorn_blas_repro_gemm_s8u8s32_kernel_kind, vorn_blas_repro_gemm_s8u8s32_set_blocking,
                vorn_blas_repro_gemm_s8u8s32_init_kernel_desc,
                vorn_blas_repro_gemm_s8u8s32_init_copy, vorn_blas_repro_xgemv_s8u8s32)

int vorn_blas_gemm_s8u8s32_one() {
    return 1;
}

void vorn_blas_gemm_s8u8s32_empty() {}
