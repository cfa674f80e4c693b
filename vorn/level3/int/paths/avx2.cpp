// The integer products of code path 5. Its forms are AVX2 and AVX-VNNI.
#include "level3/int/paths/instances.h"
#include "service/cpu.h"

using namespace vorn;

namespace {

constexpr Rounding ROUNDING = Rounding::fused;
constexpr RegisterBlock BLOCK{16, 4}, VNNI_BLOCK{24, 4}, UNPACKED{16, 6};

BlockLimits limits(const Blocking& blocking, i64 kb) {
    return {.whole_k = 256, .kb = kb, .mb = 9984, .nb = blocking.vnni_flag ? 192 : 384};
}

} // namespace

int vorn_blas_avx2_gemm_s8u8s32_kernel_kind() {
    return native_kernels;
}

std::int32_t vorn_blas_avx2_gemm_s8u8s32_blocking_finish(Blocking* blocking) {
    return settle_blocking(*blocking, blocking->vnni_flag ? VNNI_BLOCK : BLOCK, UNPACKED);
}

void vorn_blas_avx2_gemm_s8u8s32_init_blocking(Blocking& blocking) {
    blocking = raw_blocking(BLOCK, vorn_blas_avx2_gemm_s8u8s32_blocking_finish);
    if (vorn_serv_cpu_is_avx2_e1()) {
        blocking.vnni_flag = 1;
        blocking.finish(&blocking);
    }
}

std::int32_t vorn_blas_avx2_gemm_s8u8s32_set_blocking(const Plan& plan, Blocking& blocking) {
    return set_blocking(vorn_blas_avx2_gemm_s8u8s32_init_blocking, false, plan, blocking);
}

VORN_UPDATE_C(vorn_blas_avx2_gemm_s8u8s32_update_c)

// 8 bits

constexpr PanelMemory MEMORY_8{.alloc = vorn_blas_avx512_gemm_s8u8s32_work_alloc,
                               .release = vorn_blas_avx2_gemm_s8u8s32_work_free,
                               .alloc_sized = vorn_blas_avx_gemm_s8u8s32_pack_alloc_sized,
                               .size_query = vorn_blas_gemm_s8u8s32_pack_size,
                               .place = vorn_blas_gemm_s8u8s32_pack_place};

void vorn_blas_avx2_gemm_s8u8s32_init_copy(const Matrix& a, const Matrix& b,
                                           const Blocking& blocking, Work& work) {
    init_work(limits(blocking, blocking.vnni_flag ? 768 : 384), MEMORY_8, a, b, blocking, work);
}

VORN_COPY(vorn_blas_avx2_gemm_s8u8s32_copy_a_n_24, S8U8, a_n, vorn_blas_avx2_gemm_s8u8s32_copyan_24,
          vorn_blas_avx2_gemm_s8u8s32_copyan_rowsum_24)
VORN_COPY(vorn_blas_avx2_gemm_s8u8s32_copy_a_t_24, S8U8, a_t, vorn_blas_avx2_gemm_s8u8s32_copyat_24,
          vorn_blas_avx2_gemm_s8u8s32_copyat_rowsum_24)
VORN_COPY(vorn_blas_avx2_gemm_s8u8s32_copy_a_n_16, S8U8, a_n, vorn_blas_avx2_gemm_s8u8s32_copyan_16,
          vorn_blas_avx2_gemm_s8u8s32_copyan_rowsum_16)
VORN_COPY(vorn_blas_avx2_gemm_s8u8s32_copy_a_t_16, S8U8, a_t, vorn_blas_avx2_gemm_s8u8s32_copyat_16,
          vorn_blas_avx2_gemm_s8u8s32_copyat_rowsum_16)
VORN_COPY(vorn_blas_avx2_gemm_s8u8s32_copy_b_n, S8U8, b_n, vorn_blas_avx2_gemm_s8u8s32_copybn,
          vorn_blas_avx2_gemm_s8u8s32_copybn_colsum)
VORN_COPY(vorn_blas_avx2_gemm_s8u8s32_copy_b_t, S8U8, b_t, vorn_blas_avx2_gemm_s8u8s32_copybt,
          vorn_blas_avx2_gemm_s8u8s32_copybt_colsum)
VORN_INT_KERNEL_CALL(vorn_blas_avx2_gemm_s8u8s32_kernel_call_avx2,
                     kernel_call<S8U8, kernels_8_avx2_16x4>)
VORN_INT_KERNEL_CALL(vorn_blas_avx2_gemm_s8u8s32_kernel_call_avxvnni,
                     kernel_call<S8U8, kernels_8_avxvnni_24x4>)
constexpr KernelForm AVX2_8{
    vorn_blas_avx2_gemm_s8u8s32_copy_a_n_16, vorn_blas_avx2_gemm_s8u8s32_copy_a_t_16,
    vorn_blas_avx2_gemm_s8u8s32_copy_b_n, vorn_blas_avx2_gemm_s8u8s32_copy_b_t,
    vorn_blas_avx2_gemm_s8u8s32_kernel_call_avx2};
constexpr KernelForm VNNI_8{
    vorn_blas_avx2_gemm_s8u8s32_copy_a_n_24, vorn_blas_avx2_gemm_s8u8s32_copy_a_t_24,
    vorn_blas_avx2_gemm_s8u8s32_copy_b_n, vorn_blas_avx2_gemm_s8u8s32_copy_b_t,
    vorn_blas_avx2_gemm_s8u8s32_kernel_call_avxvnni};

constexpr DriverPath PATH_8{S8U8::name, vorn_blas_avx2_gemm_s8u8s32_init_copy,
                            vorn_blas_avx2_gemm_s8u8s32_submatrix, ROUNDING};
VORN_DRIVER(vorn_blas_avx2_gemm_s8u8s32_compute, compute, PATH_8)
VORN_DRIVER(vorn_blas_avx2_gemm_s8u8s32_compute_packed_a, compute_packed_a, PATH_8)
VORN_FALLBACK(vorn_blas_avx2_gemm_s8u8s32_reference, S8U8, ROUNDING)
constexpr Drivers DRIVERS_8{.blocks = {16, 4, 1},
                            .name = S8U8::name,
                            .update_c = vorn_blas_avx2_gemm_s8u8s32_update_c,
                            .compute = vorn_blas_avx2_gemm_s8u8s32_compute,
                            .compute_packed_a = vorn_blas_avx2_gemm_s8u8s32_compute_packed_a,
                            .fallback = vorn_blas_avx2_gemm_s8u8s32_reference};

VORN_INIT_KERNEL_DESC(vorn_blas_avx2_gemm_s8u8s32_init_kernel_desc, DRIVERS_8,
                      blocking.vnni_flag ? VNNI_8 : AVX2_8)
VORN_XGEMM(vorn_blas_avx2_xgemm_s8u8s32, S8U8, vorn_blas_avx2_gemm_s8u8s32_init_blocking,
           vorn_blas_avx2_gemm_s8u8s32_init_kernel_desc)

constexpr GemvPath GEMV{vorn_blas_avx2_gemv_s8u8s32_kernel_a, vorn_blas_avx2_gemv_s8u8s32_kernel_b,
                        ROUNDING};
VORN_XGEMV(vorn_blas_avx2_xgemv_s8u8s32, GEMV)

// 16 bits

constexpr PanelMemory MEMORY_16{.alloc = vorn_blas_avx512_gemm_s8u8s32_work_alloc,
                                .release = vorn_blas_avx512_gemm_s8u8s32_work_free,
                                .alloc_sized = vorn_blas_avx_gemm_s8u8s32_pack_alloc_sized,
                                .size_query = vorn_blas_gemm_s8u8s32_pack_size,
                                .place = vorn_blas_gemm_s8u8s32_pack_place};

void vorn_blas_avx2_gemm_s16s16s32_init_copy(const Matrix& a, const Matrix& b,
                                             const Blocking& blocking, Work& work) {
    init_work(limits(blocking, 384), MEMORY_16, a, b, blocking, work);
}

VORN_COPY(vorn_blas_avx2_gemm_s16s16s32_copy_a_n_24, S16S16, a_n,
          vorn_blas_avx2_gemm_s16s16s32_copyan_24, vorn_blas_avx2_gemm_s16s16s32_copyan_rowsum_24)
VORN_COPY(vorn_blas_avx2_gemm_s16s16s32_copy_a_t_24, S16S16, a_t,
          vorn_blas_avx2_gemm_s16s16s32_copyat_24, vorn_blas_avx2_gemm_s16s16s32_copyat_rowsum_24)
VORN_COPY(vorn_blas_avx2_gemm_s16s16s32_copy_a_n_16, S16S16, a_n,
          vorn_blas_avx2_gemm_s16s16s32_copyan_16, vorn_blas_avx2_gemm_s16s16s32_copyan_rowsum_16)
VORN_COPY(vorn_blas_avx2_gemm_s16s16s32_copy_a_t_16, S16S16, a_t,
          vorn_blas_avx2_gemm_s16s16s32_copyat_16, vorn_blas_avx2_gemm_s16s16s32_copyat_rowsum_16)
VORN_COPY(vorn_blas_avx2_gemm_s16s16s32_copy_b_n, S16S16, b_n, vorn_blas_avx2_gemm_s16s16s32_copybn,
          vorn_blas_avx2_gemm_s16s16s32_copybn_colsum)
VORN_COPY(vorn_blas_avx2_gemm_s16s16s32_copy_b_t, S16S16, b_t, vorn_blas_avx2_gemm_s16s16s32_copybt,
          vorn_blas_avx2_gemm_s16s16s32_copybt_colsum)
VORN_INT_KERNEL_CALL(vorn_blas_avx2_gemm_s16s16s32_kernel_call_avx2,
                     kernel_call<S16S16, kernels_16_avx2_16x4>)
VORN_INT_KERNEL_CALL(vorn_blas_avx2_gemm_s16s16s32_kernel_call,
                     kernel_call<S16S16, kernels_16_avxvnni_24x4>)
constexpr KernelForm AVX2_16{
    vorn_blas_avx2_gemm_s16s16s32_copy_a_n_16, vorn_blas_avx2_gemm_s16s16s32_copy_a_t_16,
    vorn_blas_avx2_gemm_s16s16s32_copy_b_n, vorn_blas_avx2_gemm_s16s16s32_copy_b_t,
    vorn_blas_avx2_gemm_s16s16s32_kernel_call_avx2};
constexpr KernelForm VNNI_16{
    vorn_blas_avx2_gemm_s16s16s32_copy_a_n_24, vorn_blas_avx2_gemm_s16s16s32_copy_a_t_24,
    vorn_blas_avx2_gemm_s16s16s32_copy_b_n, vorn_blas_avx2_gemm_s16s16s32_copy_b_t,
    vorn_blas_avx2_gemm_s16s16s32_kernel_call};

constexpr DriverPath PATH_16{S16S16::name, vorn_blas_avx2_gemm_s16s16s32_init_copy,
                             vorn_blas_avx2_gemm_s8u8s32_submatrix, ROUNDING};
VORN_DRIVER(vorn_blas_avx2_gemm_s16s16s32_compute, compute, PATH_16)
VORN_DRIVER(vorn_blas_avx2_gemm_s16s16s32_compute_packed_a, compute_packed_a, PATH_16)
VORN_FALLBACK(vorn_blas_avx2_gemm_s16s16s32_reference, S16S16, ROUNDING)
constexpr Drivers DRIVERS_16{.blocks = {16, 4, 1},
                             .name = S16S16::name,
                             .update_c = vorn_blas_avx2_gemm_s8u8s32_update_c,
                             .compute = vorn_blas_avx2_gemm_s16s16s32_compute,
                             .compute_packed_a = vorn_blas_avx2_gemm_s16s16s32_compute_packed_a,
                             .fallback = vorn_blas_avx2_gemm_s16s16s32_reference};

VORN_INIT_KERNEL_DESC(vorn_blas_avx2_gemm_s16s16s32_init_kernel_desc, DRIVERS_16,
                      blocking.vnni_flag ? VNNI_16 : AVX2_16)
VORN_XGEMM(vorn_blas_avx2_xgemm_s16s16s32, S16S16, vorn_blas_avx2_gemm_s8u8s32_init_blocking,
           vorn_blas_avx2_gemm_s16s16s32_init_kernel_desc)
