// The planners: how a product is shared among the `plan.team.size` threads of a region. They only
// compute, so every thread comes to the same plan without asking the others. Panels are shared only
// where alpha is 1 and beta 0 or 1.
#pragma once

#include "level3/int/scaling.h"

namespace vorn {

using Planner = void(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                     Plan& plan);

// What a planner sees of a product.
struct Job {
    i64 m, n, k;
    bool has_offsets; // ao or bo
    bool is_unscaled;
};

template <class Layer>
Job job_of(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c) {
    return {c.rows, c.cols, a.cols, offset_value<Layer>(a.offset) || offset_value<Layer>(b.offset),
            params.is_unscaled()};
}

// For code path 7, and for the paths below 6.
void plan_wide(const Job& job, Plan& plan);
void plan_generic(const Job& job, Plan& plan);
// For path 6. It may leave threads idle: the team's size is what it uses.
void plan_many_cores(const Job& job, const Blocking& blocking, i64 nb, int cores, Plan& plan);

template <class Layer>
void plan_avx512(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                 Plan& plan) {
    plan_wide(job_of<Layer>(params, a, b, c), plan);
}

template <class Layer>
void plan_avx512_zep(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                     Plan& plan) {
    const Job job = job_of<Layer>(params, a, b, c);
    plan.wide16_flag = Layer::has_4vnniw();
    plan.partition_mode = Plan::by_rows;
    plan.work_mode = Plan::own_panels;
    plan.team.packers = plan.team.size;
    if (!plan.wide16_flag || job.has_offsets || !job.is_unscaled)
        return;
    Blocking blocking;
    Work work;
    Layer::set_blocking(plan, blocking);
    Layer::init_copy(a, b, blocking, work);
    plan_many_cores(job, blocking, work.nb, Layer::cores(), plan);
}

} // namespace vorn

vorn::Planner vorn_blas_gemm_s8u8s32_plan_avx512, vorn_blas_gemm_s8u8s32_plan_avx512_zep,
    vorn_blas_gemm_s16s16s32_plan_avx512, vorn_blas_gemm_s16s16s32_plan_avx512_zep;
