// N dot products side by side, each rounded as an `Order` says.
//
//     const auto sums = dots<Sse, two_chains, 4>(m, 0, 0.0, Products{Dense{x}, Dense{a, lda}});
//     sums[j]; // x times column j of a
//
// The chains are the lanes of vectors of `S`, so their number is a multiple of `S::W`; beyond that
// `S` doesn't show in the result. Only the k elements of each line are read.
#pragma once

#include "kernels/order.h"
#include "kernels/view.h"

namespace vorn {
namespace {

// Term i of sum j is x(i) * y(i, j). Anything with `add` can stand for this, and needs `term` only
// under a grouped order.
template <class X, class Y>
struct Products {
    X x;
    Y y;

    template <class S>
    [[gnu::always_inline]] typename S::V term(i64 i, int j) const {
        return S::mul(x.template load<S>(i, 0), y.template load<S>(i, j));
    }
    template <class S, bool Fused>
    [[gnu::always_inline]] typename S::V add(typename S::V sum, i64 i, int j,
                                             int lanes = S::W) const {
        return madd<S, Fused>(x.template load<S>(i, 0, lanes), y.template load<S>(i, j, lanes),
                              sum);
    }
};

// The other chains matter to an order that doesn't join them all.
template <int N, int Chains>
struct Sums {
    double chain[N][Chains];
    double operator[](int j) const { return chain[j][0]; }
};

// The chains of N sums while they grow.
template <class S, Order O, int N>
class Chains {
    static_assert(O.chains % S::W == 0 && O.turn % O.chains == 0);
    static constexpr int W = S::W, vectors = O.chains / W;
    using V = typename S::V;

public:
    [[gnu::always_inline]] void start(int j, double value) {
#pragma GCC unroll 16
        for (int v = 0; v < vectors; ++v)
            sums_[j][v] = V{v == 0 ? value : 0.0};
    }

    // The terms from i on, one for each of the first `count` chains.
    template <bool Fused, class Terms>
    [[gnu::always_inline]] void add_round(const Terms& terms, i64 i, int count = O.chains) {
#pragma GCC unroll 16
        for (int v = 0; v < vectors; ++v) {
            const int left = count - v * W;
            if (left >= W)
                add_vector<Fused>(terms, i, v, W);
            else if (left > 0)
                add_vector<Fused>(terms, i, v, left);
        }
    }

    template <class Terms>
    [[gnu::always_inline]] void add_turn(const Terms& terms, i64 i) {
        if constexpr (O.grouped) {
#pragma GCC unroll 16
            for (int v = 0; v < vectors; ++v)
#pragma GCC unroll 16
                for (int j = 0; j < N; ++j)
                    sums_[j][v] = S::add(sums_[j][v], group(terms, i + v * W, j));
        } else {
#pragma GCC unroll 16
            for (int r = 0; r < O.turn; r += O.chains)
                if (r < O.turn - O.plain_rounds * O.chains)
                    add_round<O.fused>(terms, i + r);
                else
                    add_round<false>(terms, i + r);
        }
    }

    // Fewer terms than a turn has.
    template <class Terms>
    [[gnu::always_inline]] void add_rest(const Terms& terms, i64 i, int rest) {
        if constexpr (O.tail == Tail::halves) {
            static_assert(O.turn <= 2 * O.chains);
#pragma GCC unroll 8
            for (int piece = O.turn / 2; piece > 0; piece /= 2)
                if (rest & piece)
                    add_round<O.fused>(terms, i + (rest & -2 * piece), piece);
        } else if constexpr (O.tail == Tail::eights || O.tail == Tail::late_eights) {
            for (int done = 0; done < rest; done += 8)
                add_round<O.fused>(terms, i + done, rest - done < 8 ? rest - done : 8);
        } else {
            int done = 0;
            if (O.tail == Tail::wrap_plain && rest >= O.chains) {
                add_round<false>(terms, i);
                done = O.chains;
            }
            for (; done < rest; done += O.chains)
                add_round<O.fused>(terms, i + done, rest - done);
        }
    }

    // The early joins are those that come before the tail.
    template <bool Early = false>
    [[gnu::always_inline]] void join() {
#pragma GCC unroll 16
        for (int j = 0; j < N; ++j) {
            join<Early, O.join[0]>(sums_[j]);
            join<Early, O.join[1]>(sums_[j]);
            join<Early, O.join[2]>(sums_[j]);
            join<Early, O.join[3]>(sums_[j]);
            join<Early, O.join[4]>(sums_[j]);
        }
    }

    [[gnu::always_inline]] Sums<N, O.chains> sums() const {
        Sums<N, O.chains> result;
#pragma GCC unroll 16
        for (int j = 0; j < N; ++j)
#pragma GCC unroll 16
            for (int c = 0; c < O.chains; ++c)
                if constexpr (W == 1)
                    result.chain[j][c] = sums_[j][c];
                else
                    result.chain[j][c] = sums_[j][c / W][c % W];
        return result;
    }

private:
    template <bool Fused, class Terms>
    [[gnu::always_inline]] void add_vector(const Terms& terms, i64 i, int v, int lanes) {
#pragma GCC unroll 16
        for (int j = 0; j < N; ++j)
            sums_[j][v] = terms.template add<S, Fused>(sums_[j][v], i + v * W, j, lanes);
    }

    template <class Terms>
    [[gnu::always_inline]] static V group(const Terms& terms, i64 i, int j) {
        V sum = terms.template term<S>(i + O.turn - O.chains, j);
#pragma GCC unroll 16
        for (int r = O.turn - 2 * O.chains; r >= 0; r -= O.chains)
            sum = terms.template add<S, O.fused>(sum, i + r, j);
        return sum;
    }

    template <bool Early, int D>
    [[gnu::always_inline]] static void join(V (&sums)[vectors]) {
        if constexpr (D != 0 && Early == (O.tail == Tail::late_eights && D >= 8)) {
            V partners[vectors];
#pragma GCC unroll 16
            for (int v = 0; v < vectors; ++v)
                partners[v] =
                    exchange<D % W>(sums[v ^ D / W], std::make_integer_sequence<int, W>{});
#pragma GCC unroll 16
            for (int v = 0; v < vectors; ++v)
                sums[v] = S::add(sums[v], partners[v]);
        }
    }

    template <int D, int... Lane>
    [[gnu::always_inline]] static V exchange(V v, std::integer_sequence<int, Lane...>) {
        if constexpr (D == 0)
            return v;
        else
            return __builtin_shufflevector(v, v, (Lane ^ D)...);
    }

    V sums_[N][vectors];
};

// The lead that brings the pairs of a line to 16-byte boundaries: all k terms if none does.
inline i64 aligning_lead(const double* line, i64 k) {
    return reinterpret_cast<std::uintptr_t>(line) % 8 != 0 ? k : odd_start(line);
}

// Chain 0 begins at `start` and takes the first `lead` terms alone; the others begin at +0.0. A sum
// that begins with its first term has the start -0.0.
template <class S, Order O, int N, class Terms>
[[gnu::always_inline]] inline Sums<N, O.chains> dots(i64 k, i64 lead, double start,
                                                     const Terms& terms) {
    if (lead > k)
        lead = k < 0 ? 0 : k;
    Chains<S, O, N> chains;
#pragma GCC unroll 16
    for (int j = 0; j < N; ++j) {
        double sum = start;
        for (i64 i = 0; i < lead; ++i)
            sum = terms.template add<Scalar, O.fused>(sum, i, j);
        chains.start(j, sum);
    }

    const int rest = int((k - lead) % O.turn);
    const i64 end = k - rest;
    for (i64 i = lead; i < end; i += O.turn)
        chains.add_turn(terms, i);
    chains.template join<true>();
    if constexpr (O.tail != Tail::after)
        if (rest > 0)
            chains.add_rest(terms, end, rest);
    if (O.tail == Tail::after ? end > lead : k - lead > 1)
        chains.join();

    auto sums = chains.sums();
    if constexpr (O.tail == Tail::after)
        for (int r = 0; r < rest; ++r)
#pragma GCC unroll 16
            for (int j = 0; j < N; ++j)
                sums.chain[j][0] = terms.template add<Scalar, false>(sums[j], end + r, j);
    return sums;
}

} // namespace
} // namespace vorn
