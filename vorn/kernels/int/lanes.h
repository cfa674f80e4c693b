// Vectors of 32-bit lanes: one trait for each register size. A source sees what its flags allow.
// Every trait has
//
//     V, bytes                 the vector and its size; `+` on it wraps
//     load<N>(p), store<N>     the first N bytes, a power of two, at any address; no other
//                              memory is touched, and the rest is loaded as zeros
//     load_first(p, n)         the same for a run-time n below `bytes`
//     spread<Size, N>(p)       N items of Size bytes, one to a lane, each filled with zeros
//     total(v)                 the sum of all lanes
//
// and its multiplications. They take `a` as signed, and `b` as unsigned bytes or signed words:
//
//     byte_pairs(a, b)         sums of two neighbouring products, clamped to 16 bits
//     word_pairs(a, b)         sums of two neighbouring products, in 32 bits
//     byte_dots(sum, a, b)     each lane gains its four products
//     word_dots(sum, a, b)     each lane gains its two products
#pragma once

#include "kernels/index.h"

#include <immintrin.h>

#include <cstring>

namespace vorn {
namespace {

template <int Bytes>
std::uint32_t load_lane(const void* p) {
    static_assert(Bytes <= 4);
    std::uint32_t lane = 0;
    std::memcpy(&lane, p, Bytes);
    return lane;
}

struct Xmm {
    static constexpr int bytes = 16;
    using V [[gnu::vector_size(bytes)]] = std::uint32_t;
    using Raw = __m128i;

    template <int N = bytes>
    static V load(const void* p) {
        if constexpr (N == bytes)
            return V(_mm_loadu_si128(static_cast<const __m128i_u*>(p)));
        else if constexpr (N == 8)
            return V(_mm_loadu_si64(p));
        else
            return V{load_lane<N>(p)};
    }
    template <int N = bytes>
    static void store(void* p, V v) {
        std::memcpy(p, &v, N);
    }
    static V load_first(const void* p, int n) {
        V v{};
        std::memcpy(&v, p, n);
        return v;
    }
    template <int Size, int N>
    static V spread(const void* p) {
        Raw items = Raw(load<Size * N>(p));
        if constexpr (Size < 2)
            items = _mm_unpacklo_epi8(items, Raw{});
        if constexpr (Size < 4)
            items = _mm_unpacklo_epi16(items, Raw{});
        return V(items);
    }
    static std::uint32_t total(V v) {
        v += __builtin_shuffle(v, V{2, 3, 0, 1});
        return v[0] + v[1];
    }

    static V word_pairs(V a, V b) { return V(_mm_madd_epi16(Raw(b), Raw(a))); }
#ifdef __SSSE3__
    static V byte_pairs(V a, V b) {
        return V(_mm_maddubs_epi16(Raw(b), Raw(a)));
    }
#endif
};

#ifdef __AVX2__
struct Ymm {
    static constexpr int bytes = 32;
    using V [[gnu::vector_size(bytes)]] = std::uint32_t;
    using Raw = __m256i;

    template <int N = bytes>
    static V load(const void* p) {
        if constexpr (N == bytes)
            return V(_mm256_loadu_si256(static_cast<const __m256i_u*>(p)));
        else
            return V(_mm256_zextsi128_si256(Xmm::Raw(Xmm::load<N>(p))));
    }
    template <int N = bytes>
    static void store(void* p, V v) {
        if constexpr (N == bytes)
            _mm256_storeu_si256(static_cast<__m256i_u*>(p), Raw(v));
        else
            Xmm::store<N>(p, half<0>(v));
    }
    // Whole lanes only: n is a multiple of 4.
    static V load_first(const void* p, int n) {
        const auto wanted = V{0, 4, 8, 12, 16, 20, 24, 28} < std::uint32_t(n);
        return V(_mm256_maskload_epi32(static_cast<const int*>(p), Raw(wanted)));
    }
    template <int Size, int N>
    static V spread(const void* p) {
        if constexpr (Size == 4)
            return load<Size * N>(p);
        else if constexpr (Size == 2)
            return V(_mm256_cvtepu16_epi32(Xmm::Raw(Xmm::load<Size * N>(p))));
        else
            return V(_mm256_cvtepu8_epi32(Xmm::Raw(Xmm::load<Size * N>(p))));
    }
    template <int Which>
    static Xmm::V half(V v) {
        constexpr int i = 4 * Which;
        return __builtin_shufflevector(v, v, i, i + 1, i + 2, i + 3);
    }
    static std::uint32_t total(V v) { return Xmm::total(half<0>(v) + half<1>(v)); }

    static V word_pairs(V a, V b) { return V(_mm256_madd_epi16(Raw(b), Raw(a))); }
    static V byte_pairs(V a, V b) { return V(_mm256_maddubs_epi16(Raw(b), Raw(a))); }
#ifdef __AVXVNNI__
    static V word_dots(V sum, V a, V b) {
        return V(_mm256_dpwssd_avx_epi32(Raw(sum), Raw(b), Raw(a)));
    }
    static V byte_dots(V sum, V a, V b) {
        return V(_mm256_dpbusd_avx_epi32(Raw(sum), Raw(b), Raw(a)));
    }
#endif
};
#endif

#ifdef __AVX512BW__
// The masked forms with all lanes set avoid a false warning of g++ 12 about the plain ones.
struct Zmm {
    static constexpr int bytes = 64;
    using V [[gnu::vector_size(bytes)]] = std::uint32_t;
    using Raw = __m512i;

    template <int N = bytes>
    static V load(const void* p) {
        if constexpr (N == bytes)
            return V(_mm512_loadu_si512(p));
        else
            return V(_mm512_maskz_inserti32x8(0xffff, Raw{}, Ymm::Raw(Ymm::load<N>(p)), 0));
    }
    template <int N = bytes>
    static void store(void* p, V v) {
        if constexpr (N == bytes)
            _mm512_storeu_si512(p, Raw(v));
        else
            Ymm::store<N>(p, half<0>(v));
    }
    static V load_first(const void* p, int n) {
        return V(_mm512_maskz_loadu_epi8((__mmask64(1) << n) - 1, p));
    }
    template <int Size, int N>
    static V spread(const void* p) {
        if constexpr (Size == 4)
            return load<Size * N>(p);
        else if constexpr (Size == 2)
            return V(_mm512_maskz_cvtepu16_epi32(0xffff, Ymm::Raw(Ymm::load<Size * N>(p))));
        else
            return V(_mm512_maskz_cvtepu8_epi32(0xffff, Xmm::Raw(Xmm::load<Size * N>(p))));
    }
    template <int Which>
    static Ymm::V half(V v) {
        constexpr int i = 8 * Which;
        return __builtin_shufflevector(v, v, i, i + 1, i + 2, i + 3, i + 4, i + 5, i + 6, i + 7);
    }
    static std::uint32_t total(V v) { return Ymm::total(half<0>(v) + half<1>(v)); }

    static V word_pairs(V a, V b) { return V(_mm512_madd_epi16(Raw(b), Raw(a))); }
    static V byte_pairs(V a, V b) { return V(_mm512_maddubs_epi16(Raw(b), Raw(a))); }
#ifdef __AVX512VNNI__
    static V word_dots(V sum, V a, V b) {
        return V(_mm512_dpwssd_epi32(Raw(sum), Raw(b), Raw(a)));
    }
    static V byte_dots(V sum, V a, V b) {
        return V(_mm512_dpbusd_epi32(Raw(sum), Raw(b), Raw(a)));
    }
#endif
};
#endif

// The value in every lane.
template <class S>
typename S::V all_lanes(std::uint32_t value) {
    return typename S::V{} + value;
}

// The same for item i of N in memory, each of Size bytes, filled with zeros.
template <class S, int Size, int N>
[[gnu::always_inline]] inline typename S::V broadcast(const char* items, int i) {
    if constexpr (S::bytes == 16 && Size == 4) {
#ifdef __AVX__
        // Before AVX2 only floats are loaded into all lanes without a shuffle.
        return Xmm::V(_mm_broadcast_ss(reinterpret_cast<const float*>(items + i * Size)));
#else
        // Each item needs its shuffle, but all share one load.
        return __builtin_shuffle(Xmm::load<N * Size>(items), all_lanes<Xmm>(i));
#endif
    }
    return all_lanes<S>(load_lane<Size>(items + i * Size));
}

// The sum of each lane's two signed words.
template <class S>
typename S::V add_words(typename S::V words) {
    return S::word_pairs(all_lanes<S>(0x0001'0001), words);
}

} // namespace
} // namespace vorn
