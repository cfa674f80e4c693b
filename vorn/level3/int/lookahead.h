// The work routine for large products on many cores. Groups of threads take their tasks from one
// schedule (schedule.h); only a group's leader talks to it. Each task is one or two passes, which
// all members of the group share.
#pragma once

#include "level3/int/schedule.h"
#include "level3/int/work.h"

namespace vorn {

// It takes the team's slot and the two behind it. ao and bo are 0: the groups make no sums.
void look_ahead(const Worker& worker);

} // namespace vorn

// One member's part of a pass. `own` has the group's panel of B, `slots` the two buffers of A.
void vorn_blas_gemm_s8u8s32_lookahead_task(int member, int members, const vorn::Worker& worker,
                                           const vorn_gemm_lookahead_task& task,
                                           const vorn::Work& own, const vorn::Work* slots);

// Runs the passes that the group's leader posts, until that ends them.
void vorn_blas_gemm_s8u8s32_lookahead_member(int group, int member, const vorn::Worker& worker,
                                             const vorn::Work& own, const vorn::Work* slots);

template <class Layer>
void omp_parallel_acopy_lookahead(const vorn::Params& params, const vorn::Matrix& a,
                                  const vorn::Matrix& b, const vorn::Matrix& c,
                                  const vorn::Plan& plan, const vorn::IntDesc& desc) {
    vorn::look_ahead({params, a, b, c, plan, desc, Layer::init_copy, Layer::name});
}
