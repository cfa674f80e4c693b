// The product steps of the integer kernels, over a trait S of kernels/int/lanes.h. In
// `step(sum, a, b)` each lane of `sum` gains the products of that lane's 4 bytes of `a` and `b`.
#pragma once

#include "kernels/int/lanes.h"

namespace vorn {
namespace {

template <class Lanes, class TypeA, class TypeB>
struct Operands {
    using S = Lanes;
    using A = TypeA;
    using B = TypeB;
};

template <class S>
struct ByteDots : Operands<S, std::int8_t, std::uint8_t> {
    using V = typename S::V;
    static V step(V sum, V a, V b) { return S::byte_dots(sum, a, b); }
};

// The only one that isn't exact: it clamps the sum of two products.
template <class S>
struct BytePairs : Operands<S, std::int8_t, std::uint8_t> {
    using V = typename S::V;
    static V step(V sum, V a, V b) { return sum + add_words<S>(S::byte_pairs(a, b)); }
};

template <class S>
struct WordDots : Operands<S, std::int16_t, std::int16_t> {
    using V = typename S::V;
    static V step(V sum, V a, V b) { return S::word_dots(sum, a, b); }
};

template <class S>
struct WordPairs : Operands<S, std::int16_t, std::int16_t> {
    using V = typename S::V;
    static V step(V sum, V a, V b) { return sum + S::word_pairs(a, b); }
};

} // namespace
} // namespace vorn
