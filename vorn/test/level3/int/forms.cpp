#include "level3/int/forms.h"

#include "level3/int/framework.h"
#include "level3/int/kernel_call.h"
#include "level3/int/threads.h"
#include "models/int.h"

#include <algorithm>

namespace vorn::test {
namespace {

Plan plan_of_thread_0;

template <class Types>
struct FormLayer : Types {
    static int cores() { return machine.cores; }
    static bool has_4vnniw() { return true; }

    static std::int32_t set_blocking(const Plan& plan, Blocking& blocking) {
        if (omp_get_thread_num() == 0)
            plan_of_thread_0 = plan;
        blocking = machine.form->blocking(plan);
        return 1;
    }
    static constexpr InitKernelDesc* init_kernel_desc = bind_form;
    static void init_copy(const Matrix& a, const Matrix& b, const Blocking& blocking, Work& work) {
        machine.form->init_copy(a, b, blocking, work);
        if (machine.mb)
            work.mb = machine.mb;
    }

    static constexpr Planner* plan_avx512 = vorn::plan_avx512<FormLayer>;
    static constexpr Planner* plan_avx512_zep = vorn::plan_avx512_zep<FormLayer>;
    static constexpr WorkRoutine* work_mode4 = vorn::work_mode4<FormLayer>;
    static constexpr SumPartials* sum_partials = sizeof(typename Types::A) == 1
                                                     ? vorn_blas_gemm_s8u8s32_sum_partials
                                                     : vorn_blas_gemm_s16s16s32_sum_partials;
};

constexpr PathRoutines AVX512_8{7, false, vorn_blas_avx512_gemm_s8u8s32_set_blocking,
                                vorn_blas_avx512_gemm_s8u8s32_init_kernel_desc,
                                vorn_blas_avx512_gemm_s8u8s32_init_copy};
constexpr PathRoutines AVX512_16{7, true, vorn_blas_avx512_gemm_s16s16s32_set_blocking,
                                 vorn_blas_avx512_gemm_s16s16s32_init_kernel_desc,
                                 vorn_blas_avx512_gemm_s16s16s32_init_copy};
constexpr PathRoutines ZEP_8{6, false, vorn_blas_avx512_zep_gemm_s8u8s32_set_blocking,
                             vorn_blas_avx512_zep_gemm_s8u8s32_init_kernel_desc,
                             vorn_blas_avx512_zep_gemm_s8u8s32_init_copy};
constexpr PathRoutines ZEP_16{6, true, vorn_blas_avx512_zep_gemm_s16s16s32_set_blocking,
                              vorn_blas_avx512_zep_gemm_s16s16s32_init_kernel_desc,
                              vorn_blas_avx512_zep_gemm_s16s16s32_init_copy};
constexpr PathRoutines AVX2_8{5, false, vorn_blas_avx2_gemm_s8u8s32_set_blocking,
                              vorn_blas_avx2_gemm_s8u8s32_init_kernel_desc,
                              vorn_blas_avx2_gemm_s8u8s32_init_copy};
constexpr PathRoutines AVX2_16{5, true, vorn_blas_avx2_gemm_s8u8s32_set_blocking,
                               vorn_blas_avx2_gemm_s16s16s32_init_kernel_desc,
                               vorn_blas_avx2_gemm_s16s16s32_init_copy};
constexpr PathRoutines AVX_8{4, false, vorn_blas_avx_gemm_s8u8s32_set_blocking,
                             vorn_blas_avx_gemm_s8u8s32_init_kernel_desc,
                             vorn_blas_avx_gemm_s8u8s32_init_copy};
constexpr PathRoutines AVX_16{4, true, vorn_blas_avx_gemm_s8u8s32_set_blocking,
                              vorn_blas_avx_gemm_s16s16s32_init_kernel_desc,
                              vorn_blas_avx_gemm_s16s16s32_init_copy};
constexpr PathRoutines SSE42_8{3, false, vorn_blas_sse42_gemm_s8u8s32_set_blocking,
                               vorn_blas_sse42_gemm_s8u8s32_init_kernel_desc,
                               vorn_blas_sse42_gemm_s8u8s32_init_copy};
constexpr PathRoutines SSE42_16{3, true, vorn_blas_sse42_gemm_s8u8s32_set_blocking,
                                vorn_blas_sse42_gemm_s16s16s32_init_kernel_desc,
                                vorn_blas_avx_gemm_s16s16s32_init_copy};

} // namespace

Machine machine;

const std::vector<NativeForm>& native_forms() {
    using namespace feature;
    using setup::HAS_AVX2, setup::HAS_AVX512;
    static const std::vector<NativeForm> forms{
        {AVX512_8, "avx512_bw_8", HAS_AVX512},
        {AVX512_16, "avx512_bw_16", HAS_AVX512},
        {AVX512_8, "avx512_vnni_8", HAS_AVX512 | AVX512_VNNI, NativeForm::vnni},
        {AVX512_16, "avx512_vnni_16", HAS_AVX512 | AVX512_VNNI, NativeForm::vnni},
        {AVX512_8, "avx512_tiles_8", 0, NativeForm::tiles,
         tile_kernel_call<model_amx_32x32_b0, model_amx_32x32_b1>},
        {ZEP_8, "zep_8", 0, NativeForm::plain, kernel_call<S8U8, model_4vnniw_16x28, 2>},
        {ZEP_16, "zep_16", 0, NativeForm::plain, kernel_call<S16S16, model_4vnniw_16x28, 2>},
        {AVX2_8, "avx2_8", HAS_AVX2},
        {AVX2_16, "avx2_16", HAS_AVX2},
        {AVX2_8, "avx2_vnni_8", HAS_AVX2 | AVX_VNNI, NativeForm::vnni},
        {AVX2_16, "avx2_vnni_16", HAS_AVX2 | AVX_VNNI, NativeForm::vnni},
        {AVX_8, "avx_8", AVX},
        {AVX_16, "avx_16", AVX},
        {SSE42_8, "sse42_8", SSE4_2},
        {SSE42_16, "sse42_16", SSE4_2},
    };
    return forms;
}

const NativeForm& native_form(std::string_view name) {
    return native_forms().at(std::ranges::find(native_forms(), name, &NativeForm::name) -
                             native_forms().begin());
}

Blocking NativeForm::blocking(const Plan& plan) const {
    Blocking blocking;
    set_blocking(plan, blocking);
    blocking.vnni_flag = flag == vnni;
    blocking.tile_flag = flag == tiles;
    blocking.finish(&blocking);
    return blocking;
}

Blocking NativeForm::serial_blocking() const {
    Plan plan;
    plan.wide16_flag = 1;
    return blocking(plan);
}

Work NativeForm::work_for(IntShape shape, const Blocking& blocking) const {
    const i64 size = is_16_bit ? 2 : 1;
    Work work;
    init_copy(describe("N", shape.m, shape.k, nullptr, size, shape.m),
              describe("N", shape.k, shape.n, nullptr, size, shape.k), blocking, work);
    return work;
}

void use_form(const NativeForm& form) {
    machine = {&form};
    if ((processor().features & form.needs) != form.needs)
        GTEST_SKIP() << "the processor lacks the instructions of " << form.name;
}

void bind_form(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
               const Blocking& blocking, IntDesc& desc) {
    machine.form->init_kernel_desc(params, a, b, c, blocking, desc);
    if (machine.form->model)
        desc.kernel = machine.form->model;
}

void run_serially(const Operands& operands) {
    serial_product([](Blocking& blocking) { blocking = machine.form->serial_blocking(); },
                   bind_form, operands);
}

Plan run_on_threads(const Operands& x, int threads) {
    with_types([&]<class Types>(Types) {
        gemm_omp_driver_v2<FormLayer<Types>>(x.params, x.a, x.b, x.c,
                                             initial_plan(machine.form->path, threads, threads));
    });
    return plan_of_thread_0;
}

Plan plan_for(const Operands& x, int threads) {
    Plan plan = initial_plan(machine.form->path, threads, threads);
    with_types(
        [&]<class Types>(Types) { make_plan<FormLayer<Types>>(x.params, x.a, x.b, x.c, plan); });
    return plan;
}

std::string summary(const Plan& plan) {
    const std::string threads = std::to_string(plan.team.size);
    const std::string grid =
        std::to_string(plan.grid_rows) + " x " + std::to_string(plan.grid_cols);
    const std::map<std::pair<std::int32_t, std::int32_t>, std::string> texts{
        {{Plan::by_rows, Plan::own_panels},
         (plan.partition_kind == Plan::even ? "rows " : "row blocks ") + threads},
        {{Plan::by_columns, Plan::own_panels}, "columns " + threads},
        {{Plan::by_columns, Plan::shared_a}, "shared A " + threads},
        {{Plan::grid_down, Plan::own_panels}, "grid " + grid},
        {{Plan::grid_across, Plan::grid_teams}, "teams " + grid},
        {{Plan::split_k, Plan::own_panels},
         "split " + grid + " x " + std::to_string(plan.k_groups)},
        {{Plan::by_tasks, Plan::look_ahead},
         "ahead " + threads + " depth " + std::to_string(plan.lookahead_depth)},
    };
    return texts.at({plan.partition_mode, plan.work_mode});
}

} // namespace vorn::test
