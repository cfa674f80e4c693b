// Vectors of doubles: one trait `S` for each instruction set. A source sees those that its flags
// allow. Every trait has
//
//     V, W                           the vector and its number of lanes
//     all(x)                         x in every lane
//     load(p), store(p, v)           at any address
//     load(p, n), store(p, v, n)     the first n lanes, 1 to W; no other memory is touched, and
//                                    the other lanes are loaded as +0.0
//     add, sub, mul                  each rounded
//     fma(x, y, z)                   x * y + z, rounded once; only where `has_fma`
//     transpose(v)                   W vectors, in place
//
// As in every header of this folder, all stands in an unnamed namespace: the linker must not hand
// one code path's copy of a function to a processor of another.
#pragma once

#include <x86intrin.h>

#include <cstring>

namespace vorn {
namespace {

struct Scalar {
    using V = double;
    static constexpr int W = 1;
    static constexpr bool has_fma = true; // without the instruction, a slow call

    static V all(double x) { return x; }
    static V load(const double* p, int = 1) {
        V v;
        std::memcpy(&v, p, sizeof v);
        return v;
    }
    static void store(double* p, V v, int = 1) { std::memcpy(p, &v, sizeof v); }
    static V add(V x, V y) { return x + y; }
    static V sub(V x, V y) { return x - y; }
    static V mul(V x, V y) { return x * y; }
    static V fma(V x, V y, V z) { return __builtin_fma(x, y, z); }
    static void transpose(V (&)[W]) {}
};

// Code paths 0 to 3.
struct Sse {
    using V = __m128d;
    static constexpr int W = 2;
    static constexpr bool has_fma = false;

    static V all(double x) { return _mm_set1_pd(x); }
    static V load(const double* p) { return _mm_loadu_pd(p); }
    static void store(double* p, V v) { _mm_storeu_pd(p, v); }
    static V load(const double* p, int n) { return n < W ? _mm_set_sd(Scalar::load(p)) : load(p); }
    static void store(double* p, V v, int n) { n < W ? Scalar::store(p, v[0]) : store(p, v); }
    static V add(V x, V y) { return _mm_add_pd(x, y); }
    static V sub(V x, V y) { return _mm_sub_pd(x, y); }
    static V mul(V x, V y) { return _mm_mul_pd(x, y); }
    static void transpose(V (&v)[W]) {
        const V low = _mm_unpacklo_pd(v[0], v[1]);
        v[1] = _mm_unpackhi_pd(v[0], v[1]);
        v[0] = low;
    }
};

#ifdef __AVX__
// Code path 4.
struct Avx {
    using V = __m256d;
    static constexpr int W = 4;
    static constexpr bool has_fma = false;

    static V all(double x) { return _mm256_set1_pd(x); }
    static V load(const double* p) { return _mm256_loadu_pd(p); }
    static void store(double* p, V v) { _mm256_storeu_pd(p, v); }
    // By halves: this set's masked moves are slow on some processors.
    static V load(const double* p, int n) {
        if (n <= 2)
            return _mm256_zextpd128_pd256(Sse::load(p, n));
        return n < W ? _mm256_set_m128d(Sse::load(p + 2, 1), Sse::load(p)) : load(p);
    }
    static void store(double* p, V v, int n) {
        Sse::store(p, _mm256_castpd256_pd128(v), n);
        if (n > 2)
            Sse::store(p + 2, _mm256_extractf128_pd(v, 1), n - 2);
    }
    static V add(V x, V y) { return _mm256_add_pd(x, y); }
    static V sub(V x, V y) { return _mm256_sub_pd(x, y); }
    static V mul(V x, V y) { return _mm256_mul_pd(x, y); }
    static void transpose(V (&v)[W]) {
        const V even01 = _mm256_unpacklo_pd(v[0], v[1]), odd01 = _mm256_unpackhi_pd(v[0], v[1]);
        const V even23 = _mm256_unpacklo_pd(v[2], v[3]), odd23 = _mm256_unpackhi_pd(v[2], v[3]);
        v[0] = _mm256_permute2f128_pd(even01, even23, 0x20);
        v[1] = _mm256_permute2f128_pd(odd01, odd23, 0x20);
        v[2] = _mm256_permute2f128_pd(even01, even23, 0x31);
        v[3] = _mm256_permute2f128_pd(odd01, odd23, 0x31);
    }
};
#endif

#ifdef __FMA__
// Code path 5. It uses no instruction beyond AVX and FMA.
struct Avx2 : Avx {
    static constexpr bool has_fma = true;
    static V fma(V x, V y, V z) { return _mm256_fmadd_pd(x, y, z); }
};
#endif

#ifdef __FMA4__
struct Fma4 : Avx {
    static constexpr bool has_fma = true;
    static V fma(V x, V y, V z) { return _mm256_macc_pd(x, y, z); }
};
#endif

#ifdef __AVX512F__
// Code paths 6 and 7. It uses no instruction beyond AVX-512F.
struct Avx512 {
    using V = __m512d;
    static constexpr int W = 8;
    static constexpr bool has_fma = true;

    static __mmask8 first(int n) { return __mmask8((1u << n) - 1); }

    static V all(double x) { return _mm512_set1_pd(x); }
    static V load(const double* p) { return _mm512_loadu_pd(p); }
    static void store(double* p, V v) { _mm512_storeu_pd(p, v); }
    static V load(const double* p, int n) { return _mm512_maskz_loadu_pd(first(n), p); }
    static void store(double* p, V v, int n) { _mm512_mask_storeu_pd(p, first(n), v); }
    static V add(V x, V y) { return _mm512_add_pd(x, y); }
    static V sub(V x, V y) { return _mm512_sub_pd(x, y); }
    static V mul(V x, V y) { return _mm512_mul_pd(x, y); }
    static V fma(V x, V y, V z) { return _mm512_fmadd_pd(x, y, z); }

    // Exchanges the blocks beside the diagonal: those of one lane, then of two, then of four.
    [[gnu::always_inline]] static void transpose(V (&v)[W]) {
        exchange<1>(v, __m512i{0, 8, 2, 10, 4, 12, 6, 14});
        exchange<2>(v, __m512i{0, 1, 8, 9, 4, 5, 12, 13});
        exchange<4>(v, __m512i{0, 1, 2, 3, 8, 9, 10, 11});
    }

private:
    template <int Block>
    [[gnu::always_inline]] static void exchange(V (&v)[W], __m512i upper_lanes) {
#pragma GCC unroll 8
        for (int i = 0; i < W; ++i)
            if (!(i & Block)) {
                const V upper = __builtin_shuffle(v[i], v[i + Block], upper_lanes);
                v[i + Block] = __builtin_shuffle(v[i], v[i + Block], upper_lanes + Block);
                v[i] = upper;
            }
    }
};
#endif

// x * y + z, rounded once or twice.
template <class S, bool Fused>
[[gnu::always_inline]] inline typename S::V madd(typename S::V x, typename S::V y,
                                                 typename S::V z) {
    if constexpr (Fused)
        return S::fma(x, y, z);
    else
        return S::add(z, S::mul(x, y));
}

} // namespace
} // namespace vorn
