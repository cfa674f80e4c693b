// An integer product on several threads, for the code paths with native kernels:
//
//     const auto [params, a, b, c] = describe(product, Params::threaded);
//     gemm_omp_driver_v2<Dispatched<Types>>(params, a, b, c, initial_plan(path, offered, threads));
#pragma once

#include "level3/int/records.h"

namespace vorn {

// The routines of this processor's code path, for S8U8 or S16S16.
template <class Types>
struct Dispatched;

} // namespace vorn

// Asks OpenMP for the plan's threads, and is right with any smaller team. C must have a row and a
// column. Memory that is refused only slows it down.
template <class Layer>
void gemm_omp_driver_v2(vorn::Params params, vorn::Matrix a, vorn::Matrix b, vorn::Matrix c,
                        vorn::Plan plan);
