// The integer products of code path 4. For bytes it borrows the A packers of path 5.
#include "level3/int/paths/avx.h"

#include "level3/int/paths/instances.h"

using namespace vorn;

constexpr Rounding ROUNDING = Rounding::twice;

int vorn_blas_avx_gemm_s8u8s32_kernel_kind() {
    return native_kernels;
}

std::int32_t vorn_blas_avx_gemm_s8u8s32_blocking_finish(Blocking* blocking) {
    return settle_blocking(*blocking, NARROW_BLOCK);
}

void vorn_blas_avx_gemm_s8u8s32_init_blocking(Blocking& blocking) {
    blocking = raw_blocking(NARROW_BLOCK, vorn_blas_avx_gemm_s8u8s32_blocking_finish);
}

std::int32_t vorn_blas_avx_gemm_s8u8s32_set_blocking(const Plan& plan, Blocking& blocking) {
    return set_blocking(vorn_blas_avx_gemm_s8u8s32_init_blocking, false, plan, blocking);
}

VORN_UPDATE_C(vorn_blas_avx_gemm_s8u8s32_update_c)

// 8 bits

constexpr PanelMemory MEMORY_8{.alloc = vorn_blas_avx512_gemm_s8u8s32_work_alloc,
                               .release = vorn_blas_avx_gemm_s8u8s32_pack_release,
                               .alloc_sized = vorn_blas_avx_gemm_s8u8s32_pack_alloc_sized,
                               .size_query = vorn_blas_gemm_s8u8s32_pack_size,
                               .place = vorn_blas_gemm_s8u8s32_pack_place};

void vorn_blas_avx_gemm_s8u8s32_init_copy(const Matrix& a, const Matrix& b,
                                          const Blocking& blocking, Work& work) {
    init_work(NARROW_LIMITS, MEMORY_8, a, b, blocking, work);
}

VORN_COPY(vorn_blas_avx_gemm_s8u8s32_copy_an, S8U8, a_n, vorn_blas_avx2_gemm_s8u8s32_copyan_16,
          vorn_blas_avx2_gemm_s8u8s32_copyan_rowsum_16)
VORN_COPY(vorn_blas_avx_gemm_s8u8s32_copy_at, S8U8, a_t, vorn_blas_avx2_gemm_s8u8s32_copyat_16,
          vorn_blas_avx2_gemm_s8u8s32_copyat_rowsum_16)
VORN_COPY(vorn_blas_avx_gemm_s8u8s32_copy_bn, S8U8, b_n, vorn_blas_avx_gemm_s8u8s32_copybn,
          vorn_blas_avx_gemm_s8u8s32_copybn_colsum)
VORN_COPY(vorn_blas_avx_gemm_s8u8s32_copy_bt, S8U8, b_t, vorn_blas_avx_gemm_s8u8s32_copybt,
          vorn_blas_avx_gemm_s8u8s32_copybt_colsum)
VORN_INT_KERNEL_CALL(vorn_blas_avx_gemm_s8u8s32_kernel_call, kernel_call<S8U8, kernels_8_avx_16x2>)
constexpr KernelForm FORM_8{vorn_blas_avx_gemm_s8u8s32_copy_an, vorn_blas_avx_gemm_s8u8s32_copy_at,
                            vorn_blas_avx_gemm_s8u8s32_copy_bn, vorn_blas_avx_gemm_s8u8s32_copy_bt,
                            vorn_blas_avx_gemm_s8u8s32_kernel_call};

constexpr DriverPath PATH_8{S8U8::name, vorn_blas_avx_gemm_s8u8s32_init_copy,
                            vorn_blas_avx_gemm_s8u8s32_submatrix, ROUNDING};
VORN_DRIVER(vorn_blas_avx_gemm_s8u8s32_compute, compute, PATH_8)
VORN_DRIVER(vorn_blas_avx_gemm_s8u8s32_compute_apacked, compute_packed_a, PATH_8)
VORN_FALLBACK(vorn_blas_avx_gemm_s8u8s32_unpacked, S8U8, ROUNDING)
constexpr Drivers DRIVERS_8{.blocks = {0, 0, 0},
                            .name = S8U8::name,
                            .update_c = vorn_blas_avx_gemm_s8u8s32_update_c,
                            .compute = vorn_blas_avx_gemm_s8u8s32_compute,
                            .compute_packed_a = vorn_blas_avx_gemm_s8u8s32_compute_apacked,
                            .fallback = vorn_blas_avx_gemm_s8u8s32_unpacked};

VORN_INIT_KERNEL_DESC(vorn_blas_avx_gemm_s8u8s32_init_kernel_desc, DRIVERS_8, FORM_8)
VORN_XGEMM(vorn_blas_avx_xgemm_s8u8s32, S8U8, vorn_blas_avx_gemm_s8u8s32_init_blocking,
           vorn_blas_avx_gemm_s8u8s32_init_kernel_desc)

constexpr GemvPath GEMV{vorn_blas_avx_gemv_s8u8s32_kernel_a, vorn_blas_avx_gemv_s8u8s32_kernel_b,
                        ROUNDING};
VORN_XGEMV(vorn_blas_avx_xgemv_s8u8s32, GEMV)

// 16 bits

constexpr PanelMemory MEMORY_16{.alloc = vorn_blas_avx512_gemm_s8u8s32_work_alloc,
                                .release = vorn_blas_avx512_gemm_s8u8s32_work_free,
                                .alloc_sized = vorn_blas_avx_gemm_s8u8s32_pack_alloc_sized,
                                .size_query = vorn_blas_gemm_s8u8s32_pack_size,
                                .place = vorn_blas_gemm_s8u8s32_pack_place};

void vorn_blas_avx_gemm_s16s16s32_init_copy(const Matrix& a, const Matrix& b,
                                            const Blocking& blocking, Work& work) {
    init_work(NARROW_LIMITS, MEMORY_16, a, b, blocking, work);
}

VORN_COPY(vorn_blas_avx_gemm_s16s16s32_copy_a_n, S16S16, a_n, vorn_blas_avx_gemm_s16s16s32_copyan,
          vorn_blas_avx_gemm_s16s16s32_copyan_rowsum)
VORN_COPY(vorn_blas_avx_gemm_s16s16s32_copy_a_t, S16S16, a_t, vorn_blas_avx_gemm_s16s16s32_copyat,
          vorn_blas_avx_gemm_s16s16s32_copyat_rowsum)
VORN_COPY(vorn_blas_avx_gemm_s16s16s32_copy_b_n, S16S16, b_n, vorn_blas_avx_gemm_s16s16s32_copybn,
          vorn_blas_avx_gemm_s16s16s32_copybn_colsum)
VORN_COPY(vorn_blas_avx_gemm_s16s16s32_copy_b_t, S16S16, b_t, vorn_blas_avx_gemm_s16s16s32_copybt,
          vorn_blas_avx_gemm_s16s16s32_copybt_colsum)
VORN_INT_KERNEL_CALL(vorn_blas_avx_gemm_s16s16s32_kernel_call,
                     kernel_call<S16S16, kernels_16_avx_16x2>)
constexpr KernelForm FORM_16{
    vorn_blas_avx_gemm_s16s16s32_copy_a_n, vorn_blas_avx_gemm_s16s16s32_copy_a_t,
    vorn_blas_avx_gemm_s16s16s32_copy_b_n, vorn_blas_avx_gemm_s16s16s32_copy_b_t,
    vorn_blas_avx_gemm_s16s16s32_kernel_call};

constexpr DriverPath PATH_16{S16S16::name, vorn_blas_avx_gemm_s16s16s32_init_copy,
                             vorn_blas_avx_gemm_s8u8s32_submatrix, ROUNDING};
VORN_DRIVER(vorn_blas_avx_gemm_s16s16s32_compute, compute, PATH_16)
VORN_DRIVER(vorn_blas_avx_gemm_s16s16s32_compute_packed_a, compute_packed_a, PATH_16)
VORN_FALLBACK(vorn_blas_avx_gemm_s16s16s32_reference, S16S16, ROUNDING)
constexpr Drivers DRIVERS_16{.blocks = {0, 0, 0},
                             .name = S16S16::name,
                             .update_c = vorn_blas_avx_gemm_s8u8s32_update_c,
                             .compute = vorn_blas_avx_gemm_s16s16s32_compute,
                             .compute_packed_a = vorn_blas_avx_gemm_s16s16s32_compute_packed_a,
                             .fallback = vorn_blas_avx_gemm_s16s16s32_reference};

VORN_INIT_KERNEL_DESC(vorn_blas_avx_gemm_s16s16s32_init_kernel_desc, DRIVERS_16, FORM_16)
VORN_XGEMM(vorn_blas_avx_xgemm_s16s16s32, S16S16, vorn_blas_avx_gemm_s8u8s32_init_blocking,
           vorn_blas_avx_gemm_s16s16s32_init_kernel_desc)
