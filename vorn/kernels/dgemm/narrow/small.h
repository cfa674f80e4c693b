// A product of any size on the caller's arrays. With A as it is, multiples of its columns are added
// to C; with A transposed, each element of C is one dot product.
#pragma once

#include "kernels/dgemm/narrow/call.h"
#include "kernels/dots.h"

namespace vorn {
namespace {

// c := beta * c + alpha * sum, in three roundings. Beta 0 doesn't read c.
inline void store_sum(double alpha, double sum, double beta, double* c) {
    Scalar::store(c, beta == 0 ? alpha * sum : beta * Scalar::load(c) + alpha * sum);
}

// `N` columns of C at a time share the loads of A.
template <class S, int N, bool Peel>
void small_by_updates(const DgemmCall& call) {
    const auto b = columns_of(*call.transb, call.b, call.ldb);
    cut<N>(call.n, [&](i64 j, auto columns) {
        const auto c = Dense{call.c, call.ldc}.from(0, j);
        scale<S>(call.m, columns(), call.beta, c);
        update<S, 8, columns(), Peel>(call.m, call.k, Dense{call.a, call.lda}, call.alpha,
                                      b.from(0, j), c);
    });
}

// Paths 4, 3 and 2 take the columns of C in pairs, each of the two in an order of its own. With
// `Peel`, the chains begin at the first 16-byte boundary of A's column.
template <class S, Order First, Order Second, bool Peel>
void small_by_pairs(const DgemmCall& call) {
    if (is_letter(*call.transa, 'N') || call.k < 1)
        return small_by_updates<S, 2, false>(call);

    constexpr Order in_fours{.turn = 4, .grouped = true};
    const Dense a{call.a, call.lda};
    const auto b = columns_of(*call.transb, call.b, call.ldb);
    const Dense c{call.c, call.ldc};
    cut<2>(call.n, [&](i64 j, auto columns) {
        constexpr int last = columns() - 1;
        for (i64 i = 0; i < call.m; ++i) {
            const auto row = a.from(0, i);
            Sums<columns(), 1> sums;
            if (is_letter(*call.transb, 'N')) {
                const int lead = Peel ? odd_start(row.data) : 0;
                const auto with = [&](i64 column) { return Products{row, Dense{b.at(0, column)}}; };
                if constexpr (last > 0)
                    sums.chain[0][0] = dots<S, First, 1>(call.k, lead, 0.0, with(j))[0];
                sums.chain[last][0] = dots<S, Second, 1>(call.k, lead, 0.0, with(j + last))[0];
            } else {
                sums =
                    dots<Scalar, in_fours, columns()>(call.k, 0, 0.0, Products{row, b.from(0, j)});
            }
            for (int column = 0; column <= last; ++column)
                store_sum(call.alpha, sums[column], call.beta, c.at(i, j + column));
        }
    });
}

// The generic paths take one column of C at a time, and its rows in fours. With `Peel`, the chains
// begin at the first 16-byte boundary of B's column, or of A's if B is transposed.
template <bool Peel>
void small_by_four_rows(const DgemmCall& call) {
    if (is_letter(*call.transa, 'N'))
        return small_by_updates<Sse, 1, Peel>(call);

    const Dense a{call.a, call.lda};
    const Dense c{call.c, call.ldc};
    const bool plain_b = is_letter(*call.transb, 'N');
    for (i64 j = 0; j < call.n; ++j) {
        const auto column = columns_of(*call.transb, call.b, call.ldb).from(0, j);
        const auto lead = [&](i64 i) {
            return Peel ? odd_start(plain_b ? column.data : a.at(0, i)) : 0;
        };
        i64 i = 0;
        for (; plain_b && i + 4 <= call.m; i += 4) {
            const auto sums = dots<Sse, two_chains, 4>(call.k, lead(i), 0.0,
                                                       Products{Dense{column.data}, a.from(0, i)});
            for (int row = 0; row < 4; ++row)
                store_sum(call.alpha, sums[row], call.beta, c.at(i + row, j));
        }
        for (; i < call.m; ++i) {
            const auto sum =
                dots<Sse, eight_chains, 1>(call.k, lead(i), 0.0, Products{column, a.from(0, i)});
            store_sum(call.alpha, sum[0], call.beta, c.at(i, j));
        }
    }
}

} // namespace
} // namespace vorn
