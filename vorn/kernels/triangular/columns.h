// What the operations without a buffer share: the parts of a triangle's column, and the passes
// down a column. An element gets the same roundings wherever it lies in a pass.
#pragma once

#include "kernels/update.h"

namespace vorn {
namespace {

using Input = Dense<const double>;
using Output = Dense<double>;

// A missing letter is none of those that count.
inline bool says(const char* letter, char capital) {
    return letter && is_letter(*letter, capital);
}

struct Rows {
    i64 first, count;
};

// The stored half of a square matrix.
struct Triangle {
    bool upper;
    i64 order;

    // Of column j: without the diagonal, and with it.
    Rows beside(i64 j) const { return upper ? Rows{0, j} : Rows{j + 1, order - 1 - j}; }
    Rows rows(i64 j) const { return upper ? Rows{0, j + 1} : Rows{j, order - j}; }

    // The columns from the shortest to the longest, or the other way.
    i64 growing(i64 step) const { return upper ? step : order - 1 - step; }
    i64 shrinking(i64 step) const { return growing(order - 1 - step); }
};

// y(i) := change(y(i)), a vector at a time.
template <class S, class Change>
[[gnu::flatten]] void change_column(i64 m, Output y, Change change) {
    for_vectors<S>(
        m, [&](i64 i, int lanes) { y.store<S>(i, 0, change(y.load<S>(i, 0, lanes)), lanes); });
}

// Unlike `scale`, it multiplies by 0 and 1 too.
template <class S>
void multiply_column(i64 m, double factor, Output y) {
    change_column<S>(m, y, [=](auto v) { return v * factor; });
}

// y(i) += a(i, p) * (alpha * t(p)) for p from 0 to k - 1, each step fused.
template <class S, class A>
[[gnu::noinline]] void add_columns(i64 m, i64 k, A a, double alpha, Strided<const double> t,
                                   Output y) {
    update<S, 4>(m, k, a, alpha, t, y);
}

// y(i) += x(i) * factor, fused.
template <class S>
void add_column(i64 m, Input x, double factor, Output y) {
    update<S, 1>(m, 1, x, 1.0, Dense{&factor}, y);
}

// A view for the dot products that are subtracted.
struct Negated {
    Input x;

    Negated from(i64 i) const { return {x.from(i)}; }
    template <class S>
    [[gnu::always_inline]] typename S::V load(i64 i, i64 j, int lanes = S::W) const {
        return -x.load<S>(i, j, lanes);
    }
};

} // namespace
} // namespace vorn
