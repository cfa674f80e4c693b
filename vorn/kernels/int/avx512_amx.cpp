// The tile kernels of code path 7.
#include "kernels/int/kernel_amx.h"

using namespace vorn;

namespace {

// The intrinsics of g++ 12 are macros that take only literal digits for a tile, and they don't tell
// the compiler which memory they read. So the instructions are spelled out.
struct Instructions {
    static void configure(const TileShapes& shapes) {
        asm volatile("ldtilecfg %0" : : "m"(shapes));
    }
    static void release() { asm volatile("tilerelease"); }

    template <int T>
    static void zero() {
        asm volatile("tilezero %%tmm%c0" : : "n"(T));
    }
    template <int T>
    static void load(const void* p, i64 stride) {
        asm volatile("tileloadd (%0,%1,1), %%tmm%c2" : : "r"(p), "r"(stride), "n"(T) : "memory");
    }
    template <int T>
    static void store(void* p, i64 stride) {
        asm volatile("tilestored %%tmm%c2, (%0,%1,1)" : : "r"(p), "r"(stride), "n"(T) : "memory");
    }
    template <int C, int B, int A>
    static void dot() {
        asm volatile("tdpbusd %%tmm%c2, %%tmm%c1, %%tmm%c0" : : "n"(C), "n"(B), "n"(A));
    }
};

using Form = TileForm<Instructions>;

} // namespace

VORN_INT_KERNEL(Form, 0, vorn_blas_avx512_gemm_s8u8s32_kernel_amx_32x32_b0)
VORN_INT_KERNEL(Form, adds_to_c, vorn_blas_avx512_gemm_s8u8s32_kernel_amx_32x32_b1)
