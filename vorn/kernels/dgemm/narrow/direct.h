// The product of path 4 in register blocks, on the caller's arrays. Full blocks come first, then
// powers of two; the size of its block decides how an element is summed.
#pragma once

#include "kernels/dgemm/narrow/call.h"
#include "kernels/dgemm/tile.h"
#include "kernels/dots.h"

namespace vorn {
namespace {

// The widest vectors that N adjacent values fill.
template <int N>
using VectorsFor = std::conditional_t<N >= 4, Avx, std::conditional_t<N == 2, Sse, Scalar>>;

// visit(i, rows, j, columns), down the columns of C.
template <int Rows, int Columns, class Visit>
void for_blocks(i64 m, i64 n, Visit visit) {
    cut<Columns>(n, [&](i64 j, auto columns) {
        cut<Rows>(m, [&](i64 i, auto rows) { visit(i, rows, j, columns); });
    });
}

// Sums that weren't formed as columns of C go to its block at (i, j).
template <int Rows, int Columns>
void store_block(Strided<const double> sums, const DgemmCall& call, i64 i, i64 j,
                 const ScaledStore& store) {
    using S = VectorsFor<Rows>;
    TileSums<S, 1, Columns> columns;
#pragma GCC unroll 8
    for (int column = 0; column < Columns; ++column)
        columns[column][0] = sums.load<S>(0, column);
    const Operands at{nullptr, 0, nullptr, 0, call.c + i + j * call.ldc, call.ldc};
    finish<S, 1, Columns, false, false>(columns, at, store);
}

// A as it is: the lanes are rows of C. A `Size` other than 0 stands for both m and k.
template <bool TransB, int Size = 0>
[[gnu::flatten, gnu::noinline]] void direct_n(const DgemmCall& call, ScaledStore store) {
    const i64 m = Size ? Size : call.m, k = Size ? Size : call.k;
    const i64 lda = call.lda, ldb = call.ldb, ldc = call.ldc;
    for_blocks<8, 4>(m, call.n, [&](i64 i, auto rows, i64 j, auto columns) {
        using S = VectorsFor<rows()>;
        constexpr bool one = columns() == 4 || (columns() == 2 && rows() == 1);
        const double* b = call.b + (TransB ? j : j * ldb);
        tile<S, rows() / S::W, columns(), (one ? one_chain : two_chains), TransB, false,
             Schedule{}>(k, {call.a + i, lda, b, ldb, call.c + i + j * ldc, ldc}, store);
    });
}

// Both transposed: the same tile with A and B exchanged, so the lanes are columns of C.
[[gnu::flatten, gnu::noinline]] inline void direct_tt(const DgemmCall& call, ScaledStore store) {
    for_blocks<4, 8>(call.m, call.n, [&](i64 i, auto rows, i64 j, auto columns) {
        using S = VectorsFor<columns()>;
        constexpr Order order = columns() == 8 ? one_chain : two_chains;
        double sums[rows() * columns()];
        tile<S, columns() / S::W, rows(), order, false, false, Schedule{}>(
            call.k, {call.b + j, call.ldb, call.a + i * call.lda, call.lda, sums, columns()},
            Store{.add = false});
        store_block<rows(), columns()>({sums, columns(), 1}, call, i, j, store);
    });
}

// Terms for `dots`: the elements of a block, column after column.
template <int Rows>
struct BlockProducts {
    Dense<const double> a, b;

    template <class S, bool Fused>
    typename S::V add(typename S::V sum, i64 p, int element, int lanes = S::W) const {
        return madd<S, Fused>(a.load<S>(p, element % Rows, lanes),
                              b.load<S>(p, element / Rows, lanes), sum);
    }
};

// Only A transposed: the lanes run along the depth.
[[gnu::flatten, gnu::noinline]] inline void direct_tn(const DgemmCall& call, ScaledStore store) {
    constexpr Order four_lanes{.chains = 4, .turn = 4, .join = {1, 2}, .tail = Tail::wrap};
    const Dense a{call.a, call.lda}, b{call.b, call.ldb};
    for_blocks<4, 2>(call.m, call.n, [&](i64 i, auto rows, i64 j, auto columns) {
        constexpr int elements = rows() * columns();
        const BlockProducts<rows()> terms{a.from(0, i), b.from(0, j)};
        const auto chains = dots<Avx, four_lanes, elements>(call.k, 0, 0.0, terms);
        double sums[elements];
#pragma GCC unroll 8
        for (int element = 0; element < elements; ++element)
            sums[element] = chains[element];
        store_block<rows(), columns()>({sums, 1, rows()}, call, i, j, store);
    });
}

template <void Product(const DgemmCall&, ScaledStore), Beta Kind>
void direct(const DgemmCall& call) {
    Product(call, {Kind, call.alpha, Kind == Beta::zero ? 0 : call.beta});
}

} // namespace
} // namespace vorn
