// A packed triangle, and the strips of right-hand sides that are solved against it.
// solver_routines.h tells the layout and the order of the roundings.
#pragma once

#include "kernels/cut.h"
#include "kernels/triangular/solver_routines.h"
#include "kernels/view.h"

namespace vorn {
namespace {

template <bool Reciprocal>
void pack_triangle(char side, char uplo, char trans, char diag, i64 order, const double* a, i64 lda,
                   double* packed) {
    if (order < 1)
        return;
    const bool as_stored = is_letter(side, 'L') != is_letter(trans, 'T');
    Strided c = as_stored ? Strided{a, 1, lda} : Strided{a, lda, 1};
    if (as_stored != is_letter(uplo, 'L')) // backward
        c = {c.at(order - 1, order - 1), -c.step, -c.distance};

    for (i64 first = 0, end; first < order; first = end) {
        end = first + (order - first < SOLVER_GROUP ? 1 : SOLVER_GROUP);
        for (i64 q = 0; q < first; ++q)
            for (i64 p = first; p < end; ++p)
                *packed++ = *c.at(p, q);
        for (i64 p = first; p < end; ++p) {
            for (i64 q = first; q < p; ++q)
                *packed++ = *c.at(p, q);
            if (is_letter(diag, 'N'))
                *packed++ = Reciprocal ? 1.0 / *c.at(p, p) : *c.at(p, p);
        }
    }
}

enum class DiagonalStep { none, multiply, divide };

// One group of a strip, in registers.
template <class S, int Positions, int Width>
struct SolverGroup {
    static constexpr int vectors = Width / S::W;
    typename S::V x[Positions][vectors];

    // Takes the group from right-hand sides to solutions, which join the `first` earlier ones in
    // `copy`. Gives the place of the next group in the packed triangle.
    template <DiagonalStep Step>
    [[gnu::always_inline]] const double* solve(i64 first, const double* packed, double* copy) {
        const Dense solved{copy, Width};
        for (i64 q = 0; q < first; ++q, packed += Positions)
#pragma GCC unroll 4
            for (int p = 0; p < Positions; ++p)
#pragma GCC unroll 2
                for (int v = 0; v < vectors; ++v)
                    x[p][v] = S::fma(-S::load(solved.at(v * S::W, q)), S::all(packed[p]), x[p][v]);
#pragma GCC unroll 4
        for (int p = 0; p < Positions; ++p) {
#pragma GCC unroll 2
            for (int v = 0; v < vectors; ++v) {
#pragma GCC unroll 4
                for (int q = 0; q < p; ++q)
                    x[p][v] = S::fma(-x[q][v], S::all(packed[q]), x[p][v]);
                if constexpr (Step == DiagonalStep::multiply)
                    x[p][v] *= packed[p];
                else if constexpr (Step == DiagonalStep::divide)
                    x[p][v] /= packed[p];
                S::store(solved.at(v * S::W, first + p), x[p][v]);
            }
            packed += p + (Step != DiagonalStep::none);
        }
        return packed;
    }
};

// The positions are columns of B, and a strip is `Width` rows.
template <class S, Direction D, DiagonalStep Step, int Width>
void solve_right(i64 order, i64 count, const double* triangle, double* copy, Dense<double> b) {
    if (D == Direction::backward)
        b = {b.at(0, order - 1), -b.distance};
    for (i64 row = 0; row < count; row += Width) {
        const double* packed = triangle;
        const auto solve_group = [&]<int Positions>(i64 first, Lines<Positions>) {
            SolverGroup<S, Positions, Width> group;
#pragma GCC unroll 4
            for (int p = 0; p < Positions; ++p)
#pragma GCC unroll 2
                for (int v = 0; v < group.vectors; ++v)
                    group.x[p][v] = S::load(b.at(row + v * S::W, first + p));
            packed = group.template solve<Step>(first, packed, copy);
#pragma GCC unroll 4
            for (int p = 0; p < Positions; ++p)
#pragma GCC unroll 2
                for (int v = 0; v < group.vectors; ++v)
                    S::store(b.at(row + v * S::W, first + p), group.x[p][v]);
        };
        i64 first = 0;
        for (; first + SOLVER_GROUP <= order; first += SOLVER_GROUP)
            solve_group(first, Lines<SOLVER_GROUP>{});
        for (; first < order; ++first)
            solve_group(first, Lines<1>{});
    }
}

// The positions are rows of B, and a strip is `Width` columns: a group is transposed on its way in
// and out.
template <class S, Direction D, DiagonalStep Step, int Width>
void solve_left(i64 order, i64 count, const double* triangle, double* copy, Dense<double> b) {
    constexpr int W = S::W;
    static_assert(W == SOLVER_GROUP);
    constexpr bool backward = D == Direction::backward;
    for (i64 column = 0; column < count; column += Width) {
        const double* packed = triangle;
        for (i64 first = 0; first + W <= order; first += W) {
            const Dense tile = b.from(backward ? order - W - first : first, column);
            SolverGroup<S, W, Width> group;
            typename S::V square[W];
#pragma GCC unroll 2
            for (int v = 0; v < group.vectors; ++v) {
#pragma GCC unroll 4
                for (int j = 0; j < W; ++j)
                    square[j] = S::load(tile.at(0, v * W + j));
                S::transpose(square);
#pragma GCC unroll 4
                for (int i = 0; i < W; ++i)
                    group.x[backward ? W - 1 - i : i][v] = square[i];
            }
            packed = group.template solve<Step>(first, packed, copy);
#pragma GCC unroll 2
            for (int v = 0; v < group.vectors; ++v) {
#pragma GCC unroll 4
                for (int i = 0; i < W; ++i)
                    square[i] = group.x[backward ? W - 1 - i : i][v];
                S::transpose(square);
#pragma GCC unroll 4
                for (int j = 0; j < W; ++j)
                    S::store(tile.at(0, v * W + j), square[j]);
            }
        }
    }
}

} // namespace
} // namespace vorn
