// The integer kernels of code path 6.
#include "kernels/int/kernel_4vnniw.h"

#include <immintrin.h>

namespace {

struct Instructions {
    using V = __m512i;

    static __mmask16 first(int n) { return __mmask16((1u << n) - 1); }

    static V all(std::int32_t x) { return _mm512_set1_epi32(x); }
    static V add(V v, V w) { return _mm512_add_epi32(v, w); }
    static V load(const void* p, int n) { return _mm512_maskz_loadu_epi32(first(n), p); }
    static void store(void* p, V v, int n) { _mm512_mask_storeu_epi32(p, first(n), v); }

    // The instruction names the first of four neighbouring registers. For its intrinsic g++ 12
    // copies all four before every product and keeps the sums on the stack, and newer compilers
    // have none, so it is spelled out.
    template <int W>
    [[gnu::always_inline]] static void products(V (&sums)[W], const std::int16_t* a,
                                                const std::int16_t* b) {
        register V a0 asm("zmm28") = _mm512_loadu_si512(a),
                      a1 asm("zmm29") = _mm512_loadu_si512(a + 32),
                      a2 asm("zmm30") = _mm512_loadu_si512(a + 64),
                      a3 asm("zmm31") = _mm512_loadu_si512(a + 96);
#pragma GCC unroll 28
        for (int j = 0; j < W; ++j) {
            V sum = sums[j]; // an operand in the array would keep the array in memory
            asm("vp4dpwssds %1, %2, %0"
                : "+v"(sum)
                : "m"(*reinterpret_cast<const __m128i_u*>(b + 8 * j)), "v"(a0), "v"(a1), "v"(a2),
                  "v"(a3));
            sums[j] = sum;
        }
    }
};

using Form = vorn::FourPairsForm<Instructions>;

} // namespace

VORN_INT_KERNELS(Form, vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0,
                 vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0_rowadd,
                 vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0_coladd,
                 vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b0_rowcoladd,
                 vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1,
                 vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1_rowadd,
                 vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1_coladd,
                 vorn_blas_avx512_zep_gemm_s8u8s32_kernel_4vnniw_16x28_b1_rowcoladd)
