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
    static V product(V sum, const V (&a)[4], const std::int16_t* b) {
        auto* pairs = reinterpret_cast<__m128i*>(const_cast<std::int16_t*>(b));
        return _mm512_4dpwssds_epi32(sum, a[0], a[1], a[2], a[3], pairs);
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
