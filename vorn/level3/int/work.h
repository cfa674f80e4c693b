// What one thread does with its share of a product. All threads of a team must call the same
// routine, also those whose share is empty: they meet at barriers. k is at least 1. Where memory is
// refused, each routine finds another way to the same C.
#pragma once

#include "level3/int/barrier.h"
#include "level3/int/partials.h"
#include "level3/int/partition.h"
#include "level3/int/paths.h"

namespace vorn {

using WorkRoutine = void(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                         const Plan& plan, const IntDesc& desc);

// One thread's arguments of a work routine, with what it needs of the layer.
struct Worker {
    const Params& params;
    const Matrix &a, &b, &c;
    const Plan& plan;
    const IntDesc& desc;
    InitCopy* init_copy;
    const char* name;

    // A work record for the share, without memory.
    Work bind() const;
    // Tells all threads if it gets no memory; they may ask after their next barrier.
    void allocate(Work& work) const;
    void note_allocation(const void* block) const;
};

inline void meet(const Plan::Team& team) {
    vorn_serv_thread_barrier(*team.barrier, team.number, team.size);
}

// All threads pack one panel of A together; each multiplies it with its own columns.
void share_a(const Worker& worker);

// Each row of the grid shares its panels of A in that way, and each column those of B.
void share_a_and_b(const Worker& worker);

// Groups of threads take a part of k each. All but the first write into matrices of their own,
// which are then added to C.
void split_k(const Worker& worker, SumPartials* sum_partials);

template <class Layer>
void work_mode4(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                const Plan& plan, const IntDesc& desc) {
    share_a_and_b({params, a, b, c, plan, desc, Layer::init_copy, Layer::name});
}

} // namespace vorn

// Each thread for itself.
vorn::WorkRoutine vorn_blas_gemm_s8u8s32_work_mode0;

vorn::WorkRoutine vorn_blas_gemm_s8u8s32_work_mode4, vorn_blas_gemm_s16s16s32_work_mode4;

// These two serve both widths.

template <class Layer>
void vorn_blas_gemm_s8u8s32_work_mode1(const vorn::Params& params, const vorn::Matrix& a,
                                       const vorn::Matrix& b, const vorn::Matrix& c,
                                       const vorn::Plan& plan, const vorn::IntDesc& desc) {
    vorn::share_a({params, a, b, c, plan, desc, Layer::init_copy, Layer::name});
}

template <class Layer>
void vorn_blas_gemm_s8u8s32_work_ksplit(const vorn::Params& params, const vorn::Matrix& a,
                                        const vorn::Matrix& b, const vorn::Matrix& c,
                                        const vorn::Plan& plan, const vorn::IntDesc& desc) {
    vorn::split_k({params, a, b, c, plan, desc, Layer::init_copy, Layer::name},
                  Layer::sum_partials);
}
