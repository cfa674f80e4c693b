// The integer products of code path 6 with 4VNNIW. Its panels hold 16-bit values for both widths.
#include "level3/int/paths/instances.h"
#include "service/cpu.h"

using namespace vorn;

namespace {

constexpr Rounding ROUNDING = Rounding::fused;
constexpr RegisterBlock BLOCK{16, 28, 8};

constexpr BlockLimits limits(i64 kb, i64 nb) {
    return {
        .whole_k = kb, .kb = kb, .mb = 9884, .nb = nb, .kb_unit = 8, .mb_unit = 16, .nb_unit = 28};
}

constexpr PanelMemory memory(PlacePanels* place) {
    return {.a_pad = 128,
            .b_pad = 128,
            .alloc = vorn_blas_avx512_zep_gemm_s8u8s32_work_alloc,
            .release = vorn_blas_avx512_zep_gemm_s8u8s32_work_free,
            .alloc_sized = vorn_blas_avx512_zep_gemm_s8u8s32_work_alloc_shared,
            .size_query = vorn_blas_avx512_zep_gemm_s8u8s32_work_size,
            .place = place};
}

// On several threads the plan brings this flag.
template <InitBlocking* init>
void init_widened(Blocking& blocking) {
    init(blocking);
    blocking.wide16_flag = vorn_serv_cpu_is_avx512_zep_e1() != 0;
}

} // namespace

int vorn_blas_avx512_zep_gemm_s8u8s32_kernel_kind() {
    return vorn_serv_cpu_is_avx512_zep_e1() ? native_kernels : through_doubles;
}

VORN_UPDATE_C(vorn_blas_avx512_zep_gemm_s8u8s32_update_c)
VORN_EMPTY_XGEMV(vorn_blas_avx512_zep_xgemv_s8u8s32)

// 8 bits

std::int32_t vorn_blas_avx512_zep_gemm_s8u8s32_blocking_finish(Blocking* blocking) {
    return settle_blocking(*blocking, BLOCK, RegisterBlock{64, 8});
}

void vorn_blas_avx512_zep_gemm_s8u8s32_init_blocking(Blocking& blocking) {
    blocking = raw_blocking(BLOCK, vorn_blas_avx512_zep_gemm_s8u8s32_blocking_finish);
}

std::int32_t vorn_blas_avx512_zep_gemm_s8u8s32_set_blocking(const Plan& plan, Blocking& blocking) {
    return set_blocking(vorn_blas_avx512_zep_gemm_s8u8s32_init_blocking, true, plan, blocking);
}

void vorn_blas_avx512_zep_gemm_s8u8s32_init_copy(const Matrix& a, const Matrix& b,
                                                 const Blocking& blocking, Work& work) {
    init_work(limits(672, 224), memory(vorn_blas_avx512_zep_gemm_s8u8s32_work_place), a, b,
              blocking, work);
}

VORN_COPY(vorn_blas_avx512_zep_gemm_s8u8s32_copy_a_n, S8U8, a_n,
          vorn_blas_avx512_zep_gemm_s8u8s32_copyan_4vnniw)
VORN_COPY(vorn_blas_avx512_zep_gemm_s8u8s32_copy_a_t, S8U8, a_t,
          vorn_blas_avx512_zep_gemm_s8u8s32_copyat_4vnniw)
VORN_COPY(vorn_blas_avx512_zep_gemm_s8u8s32_copy_b_n, S8U8, b_n,
          vorn_blas_avx512_zep_gemm_s8u8s32_copybn_4vnniw)
VORN_COPY(vorn_blas_avx512_zep_gemm_s8u8s32_copy_b_t, S8U8, b_t,
          vorn_blas_avx512_zep_gemm_s8u8s32_copybt_4vnniw)
VORN_INT_KERNEL_CALL(vorn_blas_avx512_zep_gemm_s8u8s32_kernel_call,
                     kernel_call<S8U8, kernels_4vnniw_16x28, 2>)
constexpr KernelForm FORM_8{
    vorn_blas_avx512_zep_gemm_s8u8s32_copy_a_n, vorn_blas_avx512_zep_gemm_s8u8s32_copy_a_t,
    vorn_blas_avx512_zep_gemm_s8u8s32_copy_b_n, vorn_blas_avx512_zep_gemm_s8u8s32_copy_b_t,
    vorn_blas_avx512_zep_gemm_s8u8s32_kernel_call};

constexpr DriverPath PATH_8{S8U8::name, vorn_blas_avx512_zep_gemm_s8u8s32_init_copy,
                            vorn_blas_avx512_zep_gemm_s8u8s32_submatrix, ROUNDING};
VORN_DRIVER(vorn_blas_avx512_zep_gemm_s8u8s32_compute, compute, PATH_8)
VORN_DRIVER(vorn_blas_avx512_zep_gemm_s8u8s32_compute_packed_a, compute_packed_a, PATH_8)
VORN_FALLBACK(vorn_blas_avx512_zep_gemm_s8u8s32_reference, S8U8, ROUNDING)
constexpr Drivers DRIVERS_8{.blocks = {12, 28, 4},
                            .name = S8U8::name,
                            .update_c = vorn_blas_avx512_zep_gemm_s8u8s32_update_c,
                            .compute = vorn_blas_avx512_zep_gemm_s8u8s32_compute,
                            .compute_packed_a = vorn_blas_avx512_zep_gemm_s8u8s32_compute_packed_a,
                            .fallback = vorn_blas_avx512_zep_gemm_s8u8s32_reference};

VORN_INIT_KERNEL_DESC(vorn_blas_avx512_zep_gemm_s8u8s32_init_kernel_desc, DRIVERS_8, FORM_8)

void vorn_blas_avx512_zep_gemm_s8u8s32_4vnniw(VORN_PRODUCT_PARAMETERS(S8U8)) {
    serial_product(init_widened<vorn_blas_avx512_zep_gemm_s8u8s32_init_blocking>,
                   vorn_blas_avx512_zep_gemm_s8u8s32_init_kernel_desc,
                   describe(VORN_PRODUCT(S8U8), Params::serial));
}

// 16 bits

std::int32_t vorn_blas_avx512_zep_gemm_s16s16s32_blocking_finish(Blocking* blocking) {
    return settle_blocking(*blocking, BLOCK, RegisterBlock{32, 8});
}

void vorn_blas_avx512_zep_gemm_s16s16s32_init_blocking(Blocking& blocking) {
    blocking = raw_blocking(BLOCK, vorn_blas_avx512_zep_gemm_s16s16s32_blocking_finish);
}

std::int32_t vorn_blas_avx512_zep_gemm_s16s16s32_set_blocking(const Plan& plan,
                                                              Blocking& blocking) {
    return set_blocking(vorn_blas_avx512_zep_gemm_s16s16s32_init_blocking, true, plan, blocking);
}

void vorn_blas_avx512_zep_gemm_s16s16s32_init_copy(const Matrix& a, const Matrix& b,
                                                   const Blocking& blocking, Work& work) {
    init_work(limits(864, 336), memory(vorn_blas_avx512_zep_gemm_s16s16s32_ws_carve), a, b,
              blocking, work);
}

VORN_COPY(vorn_blas_avx512_zep_gemm_s16s16s32_copyan, S16S16, a_n,
          vorn_blas_avx512_zep_gemm_s16s16s32_packan)
VORN_COPY(vorn_blas_avx512_zep_gemm_s16s16s32_copyat, S16S16, a_t,
          vorn_blas_avx512_zep_gemm_s16s16s32_packat)
VORN_COPY(vorn_blas_avx512_zep_gemm_s16s16s32_copybn, S16S16, b_n,
          vorn_blas_avx512_zep_gemm_s16s16s32_packbn)
VORN_COPY(vorn_blas_avx512_zep_gemm_s16s16s32_copybt, S16S16, b_t,
          vorn_blas_avx512_zep_gemm_s16s16s32_packbt)
VORN_INT_KERNEL_CALL(vorn_blas_avx512_zep_gemm_s16s16s32_kernel_call,
                     kernel_call<S16S16, kernels_4vnniw_16x28, 2>)
constexpr KernelForm FORM_16{
    vorn_blas_avx512_zep_gemm_s16s16s32_copyan, vorn_blas_avx512_zep_gemm_s16s16s32_copyat,
    vorn_blas_avx512_zep_gemm_s16s16s32_copybn, vorn_blas_avx512_zep_gemm_s16s16s32_copybt,
    vorn_blas_avx512_zep_gemm_s16s16s32_kernel_call};

constexpr DriverPath PATH_16{S16S16::name, vorn_blas_avx512_zep_gemm_s16s16s32_init_copy,
                             vorn_blas_avx512_zep_gemm_s8u8s32_submatrix, ROUNDING};
VORN_DRIVER(vorn_blas_avx512_zep_gemm_s16s16s32_compute, compute, PATH_16)
VORN_DRIVER(vorn_blas_avx512_zep_gemm_s16s16s32_compute_k4, compute_packed_a, PATH_16)
VORN_FALLBACK(vorn_blas_avx512_zep_gemm_s16s16s32_direct, S16S16, ROUNDING)
constexpr Drivers DRIVERS_16{.blocks = {12, 28, 4},
                             .name = S16S16::name,
                             .update_c = vorn_blas_avx512_zep_gemm_s8u8s32_update_c,
                             .compute = vorn_blas_avx512_zep_gemm_s16s16s32_compute,
                             .compute_packed_a = vorn_blas_avx512_zep_gemm_s16s16s32_compute_k4,
                             .fallback = vorn_blas_avx512_zep_gemm_s16s16s32_direct};

VORN_INIT_KERNEL_DESC(vorn_blas_avx512_zep_gemm_s16s16s32_init_kernel_desc, DRIVERS_16, FORM_16)

void vorn_blas_avx512_zep_gemm_s16s16s32_4vnniw(VORN_PRODUCT_PARAMETERS(S16S16)) {
    serial_product(init_widened<vorn_blas_avx512_zep_gemm_s16s16s32_init_blocking>,
                   vorn_blas_avx512_zep_gemm_s16s16s32_init_kernel_desc,
                   describe(VORN_PRODUCT(S16S16), Params::serial));
}
