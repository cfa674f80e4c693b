// The arithmetic of DGEMV: multiples of A's columns, or their dot products with x, are added to y.
#pragma once

#include "kernels/dots.h"
#include "kernels/level2/operands.h"
#include "kernels/update.h"

namespace vorn {
namespace {

// For a y of increment 1. Without `Peel`, the size of the groups doesn't show in the result.
template <class S, int Group = 4, bool Peel = false>
void add_columns(const Gemv& g) {
    update<S, Group, 1, Peel>(g.m(), g.n(), g.a, g.alpha, g.x.view(), Dense{g.y.data});
}

// For any increment but 0.
template <class S>
void add_columns_strided(const Gemv& g) {
    update<OneLane<S>, 4>(g.m(), g.n(), g.a, g.alpha, g.x.view(), g.y.view());
}

// Terms for `dots`: a row's products with K factors, one after another.
template <int K>
struct RowProducts {
    Dense<const double> a;
    double factors[K];

    template <class S, bool Fused>
    [[gnu::always_inline]] typename S::V add(typename S::V sum, i64 i, int,
                                             int lanes = S::W) const {
#pragma GCC unroll 4
        for (int p = 0; p < K; ++p)
            sum = madd<S, Fused>(a.load<S>(i, p, lanes), S::all(factors[p]), sum);
        return sum;
    }
};

// For increment 0: all rows of K columns from j on go into the one element of y.
template <int K, Order O>
void add_all_rows(const Gemv& g, i64 j, i64 lead = 0) {
    RowProducts<K> terms{g.a.from(0, j), {}};
    for (int p = 0; p < K; ++p)
        terms.factors[p] = g.alpha * Scalar::load(g.x.view().at(j + p));
    Scalar::store(g.y.data, dots<Sse, O, 1>(g.m(), lead, Scalar::load(g.y.data), terms)[0]);
}

// How a dot product and alpha enter y.
enum class Entry {
    whole,
    by_chains, // alpha multiplies each of two chains; their sum enters
    by_halves, // chain 4 enters, then chain 0
};

struct Summation {
    Order order;
    Entry entry = Entry::whole;
    bool seeded = false; // the first product stands alone, before the chains
    bool peel = false;   // the chains begin at a 16-byte boundary of their column
};

template <class S, int N, Summation How, class X>
[[gnu::always_inline]] inline Sums<N, How.order.chains> column_dots(i64 m, X x,
                                                                    Dense<const double> a) {
    if constexpr (How.peel && N > 1) {
        // Then only every other column has the same lead.
        if (a.distance % 2 != 0) {
            Sums<N, How.order.chains> sums;
            for (int first = 0; first < 2; ++first) {
                const Dense alike{a.at(0, first), 2 * a.distance};
                const auto half = column_dots<S, N / 2, How>(m, x, alike);
                for (int j = 0; j < N / 2; ++j)
                    std::memcpy(sums.chain[first + 2 * j], half.chain[j], sizeof half.chain[j]);
            }
            return sums;
        }
    }
    const i64 lead = How.seeded + (How.peel ? aligning_lead(a.at(How.seeded), m) : 0);
    return dots<S, How.order, N>(m, lead, How.seeded ? -0.0 : 0.0, Products{x, a});
}

// N columns from `first` on, in their order. `x` is a view of g's.
template <class S, int N, Summation How, class X>
void add_dots(const Gemv& g, i64 first, X x) {
    const auto sums = column_dots<S, N, How>(g.m(), x, g.a.from(0, first));
    const auto enter = [&](double sum, double y) {
        return madd<Scalar, How.order.fused>(sum, g.alpha, y);
    };
#pragma GCC unroll 8
    for (int j = 0; j < N; ++j) {
        double* cell = g.y.view().at(first + j);
        const double y = Scalar::load(cell);
        const auto& chain = sums.chain[j];
        if constexpr (How.entry == Entry::by_chains)
            Scalar::store(cell, y + (g.alpha * chain[0] + g.alpha * chain[1]));
        else if constexpr (How.entry == Entry::by_halves)
            Scalar::store(cell, enter(chain[0], enter(chain[4], y)));
        else
            Scalar::store(cell, enter(chain[0], y));
    }
}

// All columns, for an x of increment 1: groups of `Group`, then powers of two. Groups of `Least`
// columns and more are summed as `Many`, the others as `Few`.
template <class S, int Group, Summation Many, int Least = 1, Summation Few = Many>
void add_dots_in_groups(const Gemv& g) {
    cut<Group>(g.n(), [&](i64 j, auto columns) {
        add_dots<S, columns(), (columns() >= Least ? Many : Few)>(g, j, Dense{g.x.data});
    });
}

// Of paths 4 to 2.
template <bool Peel>
void add_dots_by_chains(const Gemv& g) {
    constexpr Order order{.chains = 2, .turn = 2, .tail = Tail::wrap};
    add_dots_in_groups<Sse, 4, Summation{.order = order, .entry = Entry::by_chains, .peel = Peel}>(
        g);
}

} // namespace
} // namespace vorn

#define VORN_DGEMV_SUB_KERNEL(name, trans, ...)                                                    \
    void name(const i64* m, const i64* n, const double* alpha, const double* a, const i64* lda,    \
              const double* x, double* y) {                                                        \
        __VA_ARGS__(Gemv::of(trans, *m, *n, *alpha, a, *lda, x, 1, y, 1));                         \
    }

#define VORN_STRIDED_DGEMV_SUB_KERNEL(name, trans, ...)                                            \
    void name(const i64* m, const i64* n, const double* alpha, const double* a, const i64* lda,    \
              const double* x, const i64* inc, double* y) {                                        \
        const i64 incx = trans == 'N' ? *inc : 1, incy = trans == 'N' ? 1 : *inc;                  \
        __VA_ARGS__(Gemv::of(trans, *m, *n, *alpha, a, *lda, x, incx, y, incy));                   \
    }
