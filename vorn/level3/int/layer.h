// The threads of an integer product are written over a `Layer`: all that they need to know of the
// width, the code path and the machine. This is the library's own. A test gives another, and so
// runs a path that its processor lacks.
#pragma once

#include "level3/int/dispatchers.h"
#include "level3/int/plan.h"
#include "level3/int/threaded.h"
#include "level3/int/work.h"
#include "service/cpu.h"
#include "service/threads.h"

namespace vorn {

struct ThisMachine {
    static int cores() { return vorn_serv_get_num_packages() * vorn_serv_get_cores_per_package(); }
    static bool has_4vnniw() { return vorn_serv_cpu_is_avx512_zep_e1(); }
};

template <>
struct Dispatched<S8U8> : S8U8, ThisMachine {
    static constexpr auto set_blocking = vorn_blas_gemm_s8u8s32_set_blocking;
    static constexpr auto init_kernel_desc = vorn_blas_gemm_s8u8s32_init_kernel_desc;
    static constexpr auto init_copy = vorn_blas_gemm_s8u8s32_init_copy;
    static constexpr auto plan_avx512 = vorn_blas_gemm_s8u8s32_plan_avx512;
    static constexpr auto plan_avx512_zep = vorn_blas_gemm_s8u8s32_plan_avx512_zep;
    static constexpr auto work_mode4 = vorn_blas_gemm_s8u8s32_work_mode4;
    static constexpr auto sum_partials = vorn_blas_gemm_s8u8s32_sum_partials;
};

template <>
struct Dispatched<S16S16> : S16S16, ThisMachine {
    static constexpr auto set_blocking = vorn_blas_gemm_s16s16s32_set_blocking;
    static constexpr auto init_kernel_desc = vorn_blas_gemm_s16s16s32_init_kernel_desc;
    static constexpr auto init_copy = vorn_blas_gemm_s16s16s32_init_copy;
    static constexpr auto plan_avx512 = vorn_blas_gemm_s16s16s32_plan_avx512;
    static constexpr auto plan_avx512_zep = vorn_blas_gemm_s16s16s32_plan_avx512_zep;
    static constexpr auto work_mode4 = vorn_blas_gemm_s16s16s32_work_mode4;
    static constexpr auto sum_partials = vorn_blas_gemm_s16s16s32_sum_partials;
};

} // namespace vorn
