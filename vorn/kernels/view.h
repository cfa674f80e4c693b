// Lines of doubles in a caller's array, for loops that run along them: element i of line j. A
// single vector is line 0. `load` and `store` take the elements from i on, as the traits do.
//
//     Dense{a, lda}          the columns of a matrix
//     Strided{b, ldb, 1}     its rows
//     Strided{x, incx}       a vector
//
// No address needs any alignment, not even that of a double.
#pragma once

#include "kernels/index.h"
#include "kernels/vector.h"

#include <utility>

namespace vorn {
namespace {

template <class T>
struct Dense {
    T* data;
    i64 distance = 0; // between the lines

    T* at(i64 i, i64 j = 0) const { return data + i + j * distance; }
    Dense from(i64 i, i64 j = 0) const { return {at(i, j), distance}; }

    template <class S>
    [[gnu::always_inline]] typename S::V load(i64 i, i64 j, int lanes = S::W) const {
        return lanes == S::W ? S::load(at(i, j)) : S::load(at(i, j), lanes);
    }
    template <class S>
    [[gnu::always_inline]] void store(i64 i, i64 j, typename S::V v, int lanes = S::W) const {
        lanes == S::W ? S::store(at(i, j), v) : S::store(at(i, j), v, lanes);
    }
};

template <class T>
struct Strided {
    T* data;
    i64 step;         // between the elements
    i64 distance = 0; // between the lines

    T* at(i64 i, i64 j = 0) const { return data + i * step + j * distance; }
    Strided from(i64 i, i64 j = 0) const { return {at(i, j), step, distance}; }

    template <class S>
    [[gnu::always_inline]] typename S::V load(i64 i, i64 j, int lanes = S::W) const {
        return gather<typename S::V>(i, j, lanes, std::make_integer_sequence<int, S::W>{});
    }
    template <class S>
    [[gnu::always_inline]] void store(i64 i, i64 j, typename S::V v, int lanes = S::W) const {
        double values[S::W];
        S::store(values, v);
#pragma GCC unroll 8
        for (int lane = 0; lane < S::W; ++lane)
            if (lane < lanes)
                Scalar::store(at(i + lane, j), values[lane]);
    }

    template <class V, int... Lane>
    [[gnu::always_inline]] V gather(i64 i, i64 j, int lanes,
                                    std::integer_sequence<int, Lane...>) const {
        return V{(Lane < lanes ? Scalar::load(at(i + Lane, j)) : 0.0)...};
    }
};

template <class T, class... Numbers>
Dense(T*, Numbers...) -> Dense<T>;
template <class T, class... Numbers>
Strided(T*, Numbers...) -> Strided<T>;

// The columns of op(X), for an X that is stored by columns.
template <class T>
Strided<T> columns_of(char letter, T* x, i64 ld) {
    return is_letter(letter, 'N') ? Strided{x, 1, ld} : Strided{x, ld, 1};
}

// 1 for an address 8 bytes past a 16-byte boundary, else 0: the elements that a loop takes alone
// before its pairs are aligned.
inline int odd_start(const double* address) {
    return reinterpret_cast<std::uintptr_t>(address) % 16 == 8;
}

} // namespace
} // namespace vorn
