// The products that change one triangle of C, a column at a time. See small.h for `Dots`.
#pragma once

#include "kernels/triangular/columns.h"

namespace vorn {
namespace {

// `a` and `b` are as they are stored.
struct RankCall {
    Triangle triangle;
    bool a_transposed, b_transposed;
    i64 k;
    double alpha, beta;
    Input a, b;
    Output c;
};

// update(j, rows) for each column, if there is a product to add.
template <class S, class Update>
void for_columns(const RankCall& call, Update update) {
    const bool only_scales = call.alpha == 0 || call.k == 0; // alpha may be infinite
    for (i64 j = 0; j < call.triangle.order; ++j) {
        const Rows rows = call.triangle.rows(j);
        if (only_scales)
            scale<S>(rows.count, 1, call.beta, call.c.from(rows.first, j));
        else
            update(j, rows);
    }
}

// The rows of a transposed A times y, for a beta that isn't 0. They go in pairs, and each place in
// a pair has its own order, as has a last row without a partner.
template <class Dots, const auto& Orders, class Y>
void add_paired_dots(const RankCall& call, Rows rows, Y y, Output own) {
    for (i64 i = 0; i < rows.count; ++i) {
        const Input x = call.a.from(0, rows.first + i);
        const double sum = i % 2                ? Dots::template dot<Orders[1]>(0, x, y, call.k)
                           : i + 1 < rows.count ? Dots::template dot<Orders[0]>(0, x, y, call.k)
                                                : Dots::template dot<Orders[2]>(0, x, y, call.k);
        *own.at(i) = Scalar::fma(call.beta, *own.at(i), call.alpha * sum);
    }
}

template <class Dots>
void dgemmt_small(const RankCall& call) {
    using S = typename Dots::S;
    for_columns<S>(call, [&](i64 j, Rows rows) {
        const auto [first, count] = rows;
        const Output own = call.c.from(first, j);
        const Strided y = call.b_transposed ? Strided{call.b.at(j, 0), call.b.distance}
                                            : Strided{call.b.at(0, j), 1};
        if (!call.a_transposed) {
            scale<S>(count, 1, call.beta, own);
            add_columns<S>(count, call.k, call.a.from(first), call.alpha, y, own);
        } else if (call.beta != 0) {
            call.b_transposed ? add_paired_dots<Dots, Dots::tt>(call, rows, y, own)
                              : add_paired_dots<Dots, Dots::tn>(call, rows, Input{y.data}, own);
        } else if (call.b_transposed) {
            scale<S>(count, 1, 0, own);
            add_columns<S>(count, call.k, Strided{call.a.at(0, first), call.a.distance, 1}, 1, y,
                           own);
            multiply_column<S>(count, call.alpha, own);
        } else {
            for (i64 i = 0; i < count; ++i)
                *own.at(i) = call.alpha * Dots::template dot<Dots::alone>(
                                              0, call.a.from(0, first + i), Input{y.data}, call.k);
        }
    });
}

template <class S>
void add_both_columns(const RankCall& call, i64 j, Rows rows) {
    const Output own = call.c.from(rows.first, j);
    scale<S>(rows.count, 1, call.beta, own);
    for (i64 p = 0; p < call.k; ++p) {
        const double of_a = *call.a.at(j, p), of_b = *call.b.at(j, p);
        if (of_a == 0 && of_b == 0)
            continue;
        add_column<S>(rows.count, call.a.from(rows.first, p), call.alpha * of_b, own);
        add_column<S>(rows.count, call.b.from(rows.first, p), call.alpha * of_a, own);
    }
}

template <class Dots>
void add_both_dots(const RankCall& call, i64 j, Rows rows) {
    for (i64 i = rows.first; i < rows.first + rows.count; ++i) {
        const double sum =
            Dots::template dot<Dots::rank_2k[0]>(0, call.a.from(0, i), call.b.from(0, j), call.k) +
            Dots::template dot<Dots::rank_2k[1]>(0, call.b.from(0, i), call.a.from(0, j), call.k);
        double& own = *call.c.at(i, j);
        if (call.beta == 0)
            own = call.alpha * sum;
        else if (Dots::lower_fuses_alpha && !call.triangle.upper)
            own = Scalar::fma(call.alpha, sum, call.beta * own);
        else
            own = Scalar::fma(call.beta, own, call.alpha * sum);
    }
}

template <class Dots>
void dsyr2k_small(const RankCall& call) {
    using S = typename Dots::S;
    for_columns<S>(call, [&](i64 j, Rows rows) {
        call.a_transposed ? add_both_dots<Dots>(call, j, rows) : add_both_columns<S>(call, j, rows);
    });
}

} // namespace
} // namespace vorn
