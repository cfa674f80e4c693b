// The register tile of every double-precision product: NV vectors of rows by NC columns of sums,
// which stay in registers while the k loop runs over them.
//
//     tile<S, 3, 8, one_fused_chain, true, false, Schedule{}>(k, operands, Store{.add = true});
//
// All here is inlined, so that the constants among the operands reach the loop. A kernel wraps the
// tile in a function of its own for each shape. Two parameters say how the operands lie:
//
//     BRows  the values of B of one step are adjacent; otherwise those of one column are
//     Edge   only the first `last` lanes of the last vector are rows of A and C
//
// No load goes beyond step k - 1 or beyond those rows.
#pragma once

#include "kernels/order.h"
#include "kernels/stream.h"
#include "kernels/vector.h"

namespace vorn {
namespace {

template <class S, int NV, int NC>
using TileSums = typename S::V[NC][NV];

// In place of S, for a B that holds each value as a whole vector: SSE2 can't broadcast in a load.
template <class S>
struct RepeatedB : S {};

template <class S>
constexpr int b_lanes = 1;
template <class S>
constexpr int b_lanes<RepeatedB<S>> = S::W;

struct Operands {
    const double* a;
    i64 a_step; // from one step to the next
    const double* b;
    i64 b_step; // with BRows from one step to the next, else from one column to the next
    double* c;
    i64 ldc;
    int last = 0;
    // Only for the prefetches, in bytes:
    i64 a_further = 0, b_further = 0; // what the streams' distances owe to a leading dimension
    const void* next = nullptr;       // the rows of A that come after these
    i64 next_at = 0;                  // how far their stream has come; the loop moves it on
    i64 next_step = 0;                // by so much in a group, if the stream is strided
};

// The k loop runs in unrolled groups of steps, and only whole groups prefetch.
struct Schedule {
    int group = 4;
    Stream a{}, b{};
    // C is asked for before the loop, or some columns a group from `c_groups` before its end.
    Stream c_before{}, c{};
    int c_groups = 0, c_columns = 1;
    Stream next{};
    int next_lines_per_tile = 0, next_lines_per_group = 0;
};

template <class S, int NV, int NC>
[[gnu::always_inline]] inline void set_all(TileSums<S, NV, NC>& sums, double value) {
#pragma GCC unroll 32
    for (int j = 0; j < NC; ++j)
#pragma GCC unroll 32
        for (int v = 0; v < NV; ++v)
            sums[j][v] = S::all(value);
}

// Vector v of a column of A or C.
template <class S, int NV, bool Edge>
[[gnu::always_inline]] inline typename S::V load_rows(const double* column, int v, int last) {
    return Edge && v == NV - 1 ? S::load(column + v * S::W, last) : S::load(column + v * S::W);
}

template <class S, int NV, bool Edge>
[[gnu::always_inline]] inline void store_rows(double* column, int v, int last, typename S::V x) {
    Edge&& v == NV - 1 ? S::store(column + v * S::W, x, last) : S::store(column + v * S::W, x);
}

// The vector, in a register and of an origin that the compiler doesn't know.
template <bool Pinned, class V>
[[gnu::always_inline]] inline V pin(V x) {
    if constexpr (Pinned)
        asm("" : "+v"(x));
    return x;
}

template <class S, int NV, int NC, bool Fused, bool BRows, bool Edge>
[[gnu::always_inline]] inline void k_step(TileSums<S, NV, NC>& sums, Operands& at) {
    // Where the tile fills the 16 registers, g++ would load A anew for each column, or spill sums.
    // Unfused, 8 sums are enough for that: it would form several steps' products first.
    constexpr bool tight = Fused ? S::W == 4 && NV * NC == 12 : NV * NC >= 8;
    typename S::V a[NV];
#pragma GCC unroll 32
    for (int v = 0; v < NV; ++v)
        a[v] = pin<tight>(load_rows<S, NV, Edge>(at.a, v, at.last));
#pragma GCC unroll 32
    for (int j = 0; j < NC; ++j) {
        const double* from = at.b + (BRows ? j * b_lanes<S> : j * at.b_step);
        const typename S::V b = b_lanes<S> > 1 ? S::load(from) : S::all(Scalar::load(from));
#pragma GCC unroll 32
        for (int v = 0; v < NV; ++v)
            sums[j][v] = pin<tight>(madd<S, Fused>(a[v], b, sums[j][v]));
    }
    at.a += at.a_step;
    at.b += BRows ? at.b_step : 1;
}

// Leaves the sum of all chains in the first.
template <class S, int NV, int NC, Order O>
[[gnu::always_inline]] inline void join_chains(TileSums<S, NV, NC> (&chains)[O.chains]) {
#pragma GCC unroll 4
    for (int round = 0; round < 4; ++round)
#pragma GCC unroll 32
        for (int i = 0; i < O.chains; ++i)
            if (const int other = i ^ O.join[round]; i < other)
#pragma GCC unroll 32
                for (int j = 0; j < NC; ++j)
#pragma GCC unroll 32
                    for (int v = 0; v < NV; ++v)
                        chains[i][j][v] = chains[other][j][v] =
                            S::add(chains[i][j][v], chains[other][j][v]);
}

template <class S, int NV, int NC>
[[gnu::always_inline]] inline void assign(TileSums<S, NV, NC>& to,
                                          const TileSums<S, NV, NC>& from) {
#pragma GCC unroll 32
    for (int j = 0; j < NC; ++j)
#pragma GCC unroll 32
        for (int v = 0; v < NV; ++v)
            to[j][v] = from[j][v];
}

template <Stream P, int Columns, int Bytes>
[[gnu::always_inline]] inline void ask_for_c(const Operands& at, i64 first_column) {
#pragma GCC unroll 32
    for (int j = 0; j < Columns; ++j)
        ask_for<P>(at.c, Bytes, (first_column + j) * at.ldc * i64(sizeof(double)));
}

// Adds k steps to `sums`, which the first of the order's chains continues. It moves `at.a` and
// `at.b` behind these steps; C is only prefetched.
template <class S, int NV, int NC, Order O, bool BRows, bool Edge, Schedule P>
[[gnu::always_inline]] inline void k_loop(TileSums<S, NV, NC>& sums, i64 k, Operands& at) {
    static_assert(O.tail == Tail::after && !O.grouped && P.group % O.turn == 0);
    constexpr int a_bytes = NV * sizeof(typename S::V), b_bytes = NC * sizeof(double);
    constexpr int c_columns = P.c_columns < NC ? P.c_columns : NC;

    ask_for_c<P.c_before, NC, a_bytes>(at, 0);
    ask_for<P.next>(at.next, P.next_lines_per_tile * cache_line, at.next_at);
    at.next_at += P.next_lines_per_tile * cache_line;

    TileSums<S, NV, NC> chains[O.chains];
    assign<S, NV, NC>(chains[0], sums);
#pragma GCC unroll 32
    for (int i = 1; i < O.chains; ++i)
        set_all<S, NV, NC>(chains[i], 0.0);

    i64 left = k, c_asked = 0;
    for (; left >= P.group; left -= P.group) {
        if (P.c_groups > 0 && left < (P.c_groups + 1) * P.group && c_asked < NC) {
            ask_for_c<P.c, c_columns, a_bytes>(at, c_asked);
            c_asked += c_columns;
        }
        ask_for<P.next>(at.next, P.next_lines_per_group * cache_line, at.next_at);
        at.next_at += P.next.strided ? at.next_step : P.next_lines_per_group * cache_line;
#pragma GCC unroll 32
        for (int s = 0; s < P.group; ++s) {
            ask_for_step<P.a, a_bytes>(at.a, s, at.a_further);
            if constexpr (BRows)
                ask_for_step<P.b, b_bytes>(at.b, s, at.b_further);
            else if (s < NC) // one column a step
                ask_for<P.b>(at.b, 1, s * (at.b_step - 1) * i64(sizeof(double)));
            k_step<S, NV, NC, O.fused, BRows, Edge>(chains[s % O.turn % O.chains], at);
        }
    }
    if constexpr (O.chains > 1) {
        if constexpr (O.turn < P.group)
            for (; left >= O.turn; left -= O.turn)
#pragma GCC unroll 32
                for (int s = 0; s < O.turn; ++s)
                    k_step<S, NV, NC, O.fused, BRows, Edge>(chains[s % O.chains], at);
        if (k >= O.turn)
            join_chains<S, NV, NC, O>(chains);
    }
#pragma GCC unroll 1
    for (; left > 0; --left)
        k_step<S, NV, NC, O.fused, BRows, Edge>(chains[0], at);
    assign<S, NV, NC>(sums, chains[0]);
}

// What becomes of the sums s. Where C doesn't enter the result, it isn't read.
enum class Beta { zero, one, any };

// C := s, or C + s.
struct Store {
    bool add;
};

// C := alpha * s, or C + alpha * s, or beta * C + alpha * s. The product by alpha is rounded; that
// by beta is fused if the tile's order is.
struct ScaledStore {
    Beta kind;
    double alpha, beta;
};

template <class S, int NV, int NC, bool Edge, Beta Kind, bool Fused = false>
[[gnu::always_inline]] inline void write_c(const TileSums<S, NV, NC>& sums, const Operands& at,
                                           double beta = 1) {
    double* column = at.c;
#pragma GCC unroll 32
    for (int j = 0; j < NC; ++j, column += at.ldc)
#pragma GCC unroll 32
        for (int v = 0; v < NV; ++v) {
            typename S::V x = sums[j][v];
            if constexpr (Kind == Beta::one)
                x = S::add(load_rows<S, NV, Edge>(column, v, at.last), x);
            if constexpr (Kind == Beta::any)
                x = madd<S, Fused>(load_rows<S, NV, Edge>(column, v, at.last), S::all(beta), x);
            store_rows<S, NV, Edge>(column, v, at.last, x);
        }
}

template <class S, int NV, int NC, bool Fused, bool Edge>
[[gnu::always_inline]] inline void finish(TileSums<S, NV, NC>& sums, const Operands& at,
                                          Store store) {
    if (store.add)
        write_c<S, NV, NC, Edge, Beta::one>(sums, at);
    else
        write_c<S, NV, NC, Edge, Beta::zero>(sums, at);
}

template <class S, int NV, int NC, bool Fused, bool Edge>
[[gnu::always_inline]] inline void finish(TileSums<S, NV, NC>& sums, const Operands& at,
                                          const ScaledStore& store) {
#pragma GCC unroll 32
    for (int j = 0; j < NC; ++j)
#pragma GCC unroll 32
        for (int v = 0; v < NV; ++v)
            sums[j][v] = S::mul(sums[j][v], S::all(store.alpha));
    if (store.kind == Beta::any)
        write_c<S, NV, NC, Edge, Beta::any, Fused>(sums, at, store.beta);
    else
        finish<S, NV, NC, Fused, Edge>(sums, at, Store{store.kind == Beta::one});
}

// The sums of k steps, each from +0.0, go to C as `store` says. Returns how far the stream over the
// next rows of A has come.
template <class S, int NV, int NC, Order O, bool BRows, bool Edge, Schedule P>
[[gnu::always_inline]] inline i64 tile(i64 k, Operands at, const auto& store) {
    TileSums<S, NV, NC> sums;
    set_all<S, NV, NC>(sums, 0.0);
    k_loop<S, NV, NC, O, BRows, Edge, P>(sums, k, at);
    finish<S, NV, NC, O.fused, Edge>(sums, at, store);
    return at.next_at;
}

// C := s, where the sums begin at C.
struct FromC {};

template <class S, int NV, int NC, Order O, bool BRows, bool Edge, Schedule P>
[[gnu::always_inline]] inline i64 tile(i64 k, Operands at, FromC) {
    TileSums<S, NV, NC> sums;
#pragma GCC unroll 32
    for (int j = 0; j < NC; ++j)
#pragma GCC unroll 32
        for (int v = 0; v < NV; ++v)
            sums[j][v] = load_rows<S, NV, Edge>(at.c + j * at.ldc, v, at.last);
    k_loop<S, NV, NC, O, BRows, Edge, P>(sums, k, at);
    write_c<S, NV, NC, Edge, Beta::zero>(sums, at);
    return at.next_at;
}

} // namespace
} // namespace vorn
