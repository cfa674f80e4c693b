// The parallel region of an integer product, over any `Layer` (layer.h). Callers need only
// threaded.h.
#pragma once

#include "level3/int/lookahead.h"
#include "level3/int/plan.h"
#include "level3/int/threaded.h"
#include "service/cpu.h"
#include "service/threads.h"

#include <alloca.h>
#include <omp.h>

#include <algorithm>
#include <memory>

namespace vorn {

// For a team whose size and number are in the plan.
template <class Layer>
void make_plan(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
               Plan& plan) {
    if (plan.team.size == 1)
        plan.wide16_flag = plan.path == path::AVX512_ZEP && Layer::has_4vnniw();
    else if (plan.path == path::AVX512)
        Layer::plan_avx512(params, a, b, c, plan);
    else if (plan.path == path::AVX512_ZEP)
        Layer::plan_avx512_zep(params, a, b, c, plan);
    else
        plan_generic(job_of<Layer>(params, a, b, c), plan);
}

template <class Layer>
WorkRoutine* work_routine(const Plan& plan) {
    if (plan.partition_mode == Plan::split_k)
        return vorn_blas_gemm_s8u8s32_work_ksplit<Layer>;
    switch (plan.work_mode) {
    case Plan::shared_a:
        return vorn_blas_gemm_s8u8s32_work_mode1<Layer>;
    case Plan::look_ahead:
        return omp_parallel_acopy_lookahead<Layer>;
    case Plan::grid_teams:
        return Layer::work_mode4;
    default:
        return vorn_blas_gemm_s8u8s32_work_mode0;
    }
}

} // namespace vorn

template <class Layer>
void gemm_omp_driver_v2(vorn::Params params, vorn::Matrix a, vorn::Matrix b, vorn::Matrix c,
                        vorn::Plan plan) {
    using namespace vorn;
    // Without a k block, the routines that share panels would leave C as it is.
    const int threads = a.cols > 0 ? team_size(plan.team.size) : 1;

    // What the teams share. No grid has more rows and columns than this, and looking ahead takes
    // three. It lies on the stack, since the product must not fail: the largest team needs about a
    // megabyte.
    const int slots = threads / 2 + 3;
    auto* works = static_cast<Work*>(alloca(slots * sizeof(Work)));
    void* room = alloca((slots + 1) * sizeof(vorn_gemm_barrier));
    auto* barriers =
        reinterpret_cast<vorn_gemm_barrier*>(align_up(room, alignof(vorn_gemm_barrier)));
    std::uninitialized_value_construct_n(works, slots);
    std::uninitialized_value_construct_n(barriers, slots);
    vorn_gemm_lookahead_sched scheduler;
    std::atomic<bool> failed = false;
    plan.scheduler = &scheduler;
    plan.failed = &failed;

#pragma omp parallel num_threads(threads) firstprivate(params, a, b, c, plan)
    {
        plan.team.number = omp_get_thread_num();
        plan.team.size = omp_get_num_threads();
        make_plan<Layer>(params, a, b, c, plan);

        IntDesc desc;
        Layer::set_blocking(plan, desc.blocking);
        Layer::init_kernel_desc(params, a, b, c, desc.blocking, desc);
        cut_to_share(a, b, c, plan, desc);

        if (plan.team.number < plan.team.size) {
            for (Plan::Team* team : {&plan.team, &plan.column_team})
                if (team->slot >= 0) {
                    team->work = works + team->slot;
                    team->barrier = barriers + team->slot;
                }
            work_routine<Layer>(plan)(params, a, b, c, plan, desc);
        }
    }
}
