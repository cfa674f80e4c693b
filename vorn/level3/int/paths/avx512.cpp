// The integer products of code path 7. Its forms are AVX-512BW, VNNI and, for bytes, tiles.
#include "level3/int/paths/instances.h"
#include "service/cpu.h"

using namespace vorn;

namespace {

constexpr Rounding ROUNDING = Rounding::fused;
constexpr RegisterBlock VECTORS{48, 8}, TILES_8{32, 32, 64}, TILES_16{32, 32, 32}, UNPACKED{16, 6};

bool has_vnni() {
    return vorn_serv_cpu_is_avx512_e1() || vorn_serv_cpu_is_avx512_e3();
}

Blocking vector_blocking(FinishBlocking* finish) {
    Blocking blocking = raw_blocking(VECTORS, finish);
    if (has_vnni()) {
        blocking.vnni_flag = 1;
        finish(&blocking);
    }
    return blocking;
}

} // namespace

int vorn_blas_avx512_gemm_s8u8s32_kernel_kind() {
    return native_kernels;
}

VORN_UPDATE_C(vorn_blas_avx512_gemm_s8u8s32_update_c)

// 8 bits

std::int32_t vorn_blas_avx512_gemm_s8u8s32_blocking_finish(Blocking* blocking) {
    return settle_blocking(*blocking, blocking->tile_flag ? TILES_8 : VECTORS, UNPACKED);
}

void vorn_blas_avx512_gemm_s8u8s32_init_blocking(Blocking& blocking) {
    blocking = vector_blocking(vorn_blas_avx512_gemm_s8u8s32_blocking_finish);
    vorn_amx_record tiles{};
    if (vorn_serv_cpu_amx_info(&tiles) > 0 && tiles.tile && tiles.int8) {
        blocking.vnni_flag = 0;
        blocking.tile_flag = 1;
        blocking.finish(&blocking);
    }
}

std::int32_t vorn_blas_avx512_gemm_s8u8s32_set_blocking(const Plan& plan, Blocking& blocking) {
    return set_blocking(vorn_blas_avx512_gemm_s8u8s32_init_blocking, false, plan, blocking);
}

constexpr PanelMemory MEMORY_8{.alloc = vorn_blas_avx512_gemm_s8u8s32_work_alloc,
                               .release = vorn_blas_avx512_gemm_s8u8s32_work_free,
                               .alloc_sized = vorn_blas_avx_gemm_s8u8s32_pack_alloc_sized,
                               .size_query = vorn_blas_gemm_s8u8s32_pack_size,
                               .place = vorn_blas_gemm_s8u8s32_pack_place};

void vorn_blas_avx512_gemm_s8u8s32_init_copy(const Matrix& a, const Matrix& b,
                                             const Blocking& blocking, Work& work) {
    const i64 kb = blocking.vnni_flag || blocking.tile_flag ? 1536 : 768;
    init_work({.whole_k = 384, .kb = kb, .mb = 9984, .nb = 384}, MEMORY_8, a, b, blocking, work);
}

VORN_COPY(vorn_blas_avx512_gemm_s8u8s32_copy_a_n, S8U8, a_n, vorn_blas_avx512_gemm_s8u8s32_copyan,
          vorn_blas_avx512_gemm_s8u8s32_copyan_rowsum)
VORN_COPY(vorn_blas_avx512_gemm_s8u8s32_copy_a_t, S8U8, a_t, vorn_blas_avx512_gemm_s8u8s32_copyat,
          vorn_blas_avx512_gemm_s8u8s32_copyat_rowsum)
VORN_COPY(vorn_blas_avx512_gemm_s8u8s32_copy_b_n, S8U8, b_n, vorn_blas_avx512_gemm_s8u8s32_copybn,
          vorn_blas_avx512_gemm_s8u8s32_copybn_colsum)
VORN_COPY(vorn_blas_avx512_gemm_s8u8s32_copy_b_t, S8U8, b_t, vorn_blas_avx512_gemm_s8u8s32_copybt,
          vorn_blas_avx512_gemm_s8u8s32_copybt_colsum)
VORN_INT_KERNEL_CALL(vorn_blas_avx512_gemm_s8u8s32_kernel_call_bw,
                     kernel_call<S8U8, kernels_8_bw_48x8>)
VORN_INT_KERNEL_CALL(vorn_blas_avx512_gemm_s8u8s32_kernel_call_vnni,
                     kernel_call<S8U8, kernels_8_vnni_48x8>)
constexpr KernelForm BW_8{
    vorn_blas_avx512_gemm_s8u8s32_copy_a_n, vorn_blas_avx512_gemm_s8u8s32_copy_a_t,
    vorn_blas_avx512_gemm_s8u8s32_copy_b_n, vorn_blas_avx512_gemm_s8u8s32_copy_b_t,
    vorn_blas_avx512_gemm_s8u8s32_kernel_call_bw};
constexpr KernelForm VNNI_8{
    vorn_blas_avx512_gemm_s8u8s32_copy_a_n, vorn_blas_avx512_gemm_s8u8s32_copy_a_t,
    vorn_blas_avx512_gemm_s8u8s32_copy_b_n, vorn_blas_avx512_gemm_s8u8s32_copy_b_t,
    vorn_blas_avx512_gemm_s8u8s32_kernel_call_vnni};

VORN_COPY(vorn_blas_avx512_gemm_s8u8s32_copy_a_n_tile, S8U8, a_n,
          vorn_blas_avx512_gemm_s8u8s32_copyan_amx)
VORN_COPY(vorn_blas_avx512_gemm_s8u8s32_copy_a_t_tile, S8U8, a_t,
          vorn_blas_avx512_gemm_s8u8s32_copyat_amx)
VORN_COPY(vorn_blas_avx512_gemm_s8u8s32_copy_b_n_tile, S8U8, b_n,
          vorn_blas_avx512_gemm_s8u8s32_copybn_amx)
VORN_COPY(vorn_blas_avx512_gemm_s8u8s32_copy_b_t_tile, S8U8, b_t,
          vorn_blas_avx512_gemm_s8u8s32_copybt_amx)
VORN_INT_KERNEL_CALL(vorn_blas_avx512_gemm_s8u8s32_kernel_call_amx,
                     tile_kernel_call<vorn_blas_avx512_gemm_s8u8s32_kernel_amx_32x32_b0,
                                      vorn_blas_avx512_gemm_s8u8s32_kernel_amx_32x32_b1>)
constexpr KernelForm AMX_8{
    vorn_blas_avx512_gemm_s8u8s32_copy_a_n_tile, vorn_blas_avx512_gemm_s8u8s32_copy_a_t_tile,
    vorn_blas_avx512_gemm_s8u8s32_copy_b_n_tile, vorn_blas_avx512_gemm_s8u8s32_copy_b_t_tile,
    vorn_blas_avx512_gemm_s8u8s32_kernel_call_amx};

constexpr DriverPath PATH_8{S8U8::name, vorn_blas_avx512_gemm_s8u8s32_init_copy,
                            vorn_blas_avx512_gemm_s8u8s32_submatrix, ROUNDING};
VORN_DRIVER(vorn_blas_avx512_gemm_s8u8s32_compute, compute, PATH_8)
VORN_DRIVER(vorn_blas_avx512_gemm_s8u8s32_compute_packed_a, compute_packed_a, PATH_8)
VORN_FALLBACK(vorn_blas_avx512_gemm_s8u8s32_reference, S8U8, ROUNDING)
constexpr Drivers DRIVERS_8{.blocks = {12, 8, 4},
                            .name = S8U8::name,
                            .update_c = vorn_blas_avx512_gemm_s8u8s32_update_c,
                            .compute = vorn_blas_avx512_gemm_s8u8s32_compute,
                            .compute_packed_a = vorn_blas_avx512_gemm_s8u8s32_compute_packed_a,
                            .fallback = vorn_blas_avx512_gemm_s8u8s32_reference};

VORN_INIT_KERNEL_DESC(vorn_blas_avx512_gemm_s8u8s32_init_kernel_desc, DRIVERS_8,
                      blocking.tile_flag   ? AMX_8
                      : blocking.vnni_flag ? VNNI_8
                                           : BW_8)
VORN_XGEMM(vorn_blas_avx512_xgemm_s8u8s32, S8U8, vorn_blas_avx512_gemm_s8u8s32_init_blocking,
           vorn_blas_avx512_gemm_s8u8s32_init_kernel_desc)

constexpr GemvPath GEMV_BW{vorn_blas_avx512_gemv_s8u8s32_kernel_bw_a,
                           vorn_blas_avx512_gemv_s8u8s32_kernel_bw_b, ROUNDING};
constexpr GemvPath GEMV_VNNI{vorn_blas_avx512_gemv_s8u8s32_kernel_vnni_a,
                             vorn_blas_avx512_gemv_s8u8s32_kernel_vnni_b, ROUNDING};
VORN_XGEMV(vorn_blas_avx512_xgemv_s8u8s32, has_vnni() ? GEMV_VNNI : GEMV_BW)

// 16 bits

std::int32_t vorn_blas_avx512_gemm_s16s16s32_blocking_finish(Blocking* blocking) {
    return settle_blocking(*blocking, blocking->tile_flag ? TILES_16 : VECTORS, UNPACKED);
}

void vorn_blas_avx512_gemm_s16s16s32_init_blocking(Blocking& blocking) {
    blocking = vector_blocking(vorn_blas_avx512_gemm_s16s16s32_blocking_finish);
}

std::int32_t vorn_blas_avx512_gemm_s16s16s32_set_blocking(const Plan& plan, Blocking& blocking) {
    return set_blocking(vorn_blas_avx512_gemm_s16s16s32_init_blocking, false, plan, blocking);
}

constexpr PanelMemory MEMORY_16{.alloc = vorn_blas_avx512_gemm_s8u8s32_work_alloc,
                                .release = vorn_blas_avx512_gemm_s8u8s32_work_free,
                                .alloc_sized = vorn_blas_avx_gemm_s8u8s32_pack_alloc_sized,
                                .size_query = vorn_blas_gemm_s8u8s32_pack_size,
                                .place = vorn_blas_avx512_gemm_s16s16s32_ws_carve};

void vorn_blas_avx512_gemm_s16s16s32_init_copy(const Matrix& a, const Matrix& b,
                                               const Blocking& blocking, Work& work) {
    init_work({.whole_k = 384, .kb = 768, .mb = 9984, .nb = 384}, MEMORY_16, a, b, blocking, work);
}

VORN_COPY(vorn_blas_avx512_gemm_s16s16s32_copy_a_n, S16S16, a_n,
          vorn_blas_avx512_gemm_s16s16s32_copyan, vorn_blas_avx512_gemm_s16s16s32_copyan_rowsum)
VORN_COPY(vorn_blas_avx512_gemm_s16s16s32_copy_a_t, S16S16, a_t,
          vorn_blas_avx512_gemm_s16s16s32_copyat, vorn_blas_avx512_gemm_s16s16s32_copyat_rowsum)
VORN_COPY(vorn_blas_avx512_gemm_s16s16s32_copy_b_n, S16S16, b_n,
          vorn_blas_avx512_gemm_s16s16s32_copybn, vorn_blas_avx512_gemm_s16s16s32_copybn_colsum)
VORN_COPY(vorn_blas_avx512_gemm_s16s16s32_copy_b_t, S16S16, b_t,
          vorn_blas_avx512_gemm_s16s16s32_copybt, vorn_blas_avx512_gemm_s16s16s32_copybt_colsum)
VORN_INT_KERNEL_CALL(vorn_blas_avx512_gemm_s16s16s32_kernel_call_bw,
                     kernel_call<S16S16, kernels_16_bw_48x8>)
VORN_INT_KERNEL_CALL(vorn_blas_avx512_gemm_s16s16s32_kernel_call_vnni,
                     kernel_call<S16S16, kernels_16_vnni_48x8>)
constexpr KernelForm BW_16{
    vorn_blas_avx512_gemm_s16s16s32_copy_a_n, vorn_blas_avx512_gemm_s16s16s32_copy_a_t,
    vorn_blas_avx512_gemm_s16s16s32_copy_b_n, vorn_blas_avx512_gemm_s16s16s32_copy_b_t,
    vorn_blas_avx512_gemm_s16s16s32_kernel_call_bw};
constexpr KernelForm VNNI_16{
    vorn_blas_avx512_gemm_s16s16s32_copy_a_n, vorn_blas_avx512_gemm_s16s16s32_copy_a_t,
    vorn_blas_avx512_gemm_s16s16s32_copy_b_n, vorn_blas_avx512_gemm_s16s16s32_copy_b_t,
    vorn_blas_avx512_gemm_s16s16s32_kernel_call_vnni};

constexpr DriverPath PATH_16{S16S16::name, vorn_blas_avx512_gemm_s16s16s32_init_copy,
                             vorn_blas_avx512_gemm_s8u8s32_submatrix, ROUNDING};
VORN_DRIVER(vorn_blas_avx512_gemm_s16s16s32_compute, compute, PATH_16)
VORN_DRIVER(vorn_blas_avx512_gemm_s16s16s32_compute_packed_a, compute_packed_a, PATH_16)
VORN_FALLBACK(vorn_blas_avx512_gemm_s16s16s32_direct, S16S16, ROUNDING)
constexpr Drivers DRIVERS_16{.blocks = {12, 8, 4},
                             .name = S16S16::name,
                             .update_c = vorn_blas_avx512_gemm_s8u8s32_update_c,
                             .compute = vorn_blas_avx512_gemm_s16s16s32_compute,
                             .compute_packed_a = vorn_blas_avx512_gemm_s16s16s32_compute_packed_a,
                             .fallback = vorn_blas_avx512_gemm_s16s16s32_direct};

VORN_INIT_KERNEL_DESC(vorn_blas_avx512_gemm_s16s16s32_init_kernel_desc, DRIVERS_16,
                      blocking.vnni_flag ? VNNI_16 : BW_16)
VORN_XGEMM(vorn_blas_avx512_xgemm_s16s16s32, S16S16, vorn_blas_avx512_gemm_s16s16s32_init_blocking,
           vorn_blas_avx512_gemm_s16s16s32_init_kernel_desc)
