// The kernels of tile_kernels.h: DGEMM's k loop over the steps that all lines of a tile use, and a
// triangle for the steps of its diagonal. The triangle's zero half is skipped, never multiplied.
// A trait `K` has the vectors and the register block of DGEMM's packed kernel, and
//
//     start(variant)                  the zero with which a sum begins
//     update<variant, rows, cols>     the `panel_update` of the tile of that shape
//     b_lines_per_full_tile           the lines of B that such a tile begins by asking for
//     c_spacing                       if not 0, the bytes between the requests below a tile of C
//
// The cut into tiles shows in the bits of a solve: C is added between the k loop and the triangle.
#pragma once

#include "kernels/cut.h"
#include "kernels/dgemm/tile.h"
#include "kernels/triangular/tile_kernels.h"

namespace vorn {
namespace {

// Count lines of Length sums each: the columns of a tile, or its rows.
template <class S, int Count, int Length>
struct LineSums {
    static constexpr int NV = ceil_div(Length, S::W), last = Length % S::W;
    static constexpr bool edge = last != 0;

    TileSums<S, NV, Count> sums;

    [[gnu::always_inline]] static typename S::V load(const double* line, int v) {
        return load_rows<S, NV, edge>(line, v, last);
    }

    [[gnu::always_inline]] void add(const double* lines, i64 ld) {
#pragma GCC unroll 32
        for (int i = 0; i < Count; ++i, lines += ld)
#pragma GCC unroll 32
            for (int v = 0; v < NV; ++v)
                sums[i][v] = S::add(sums[i][v], load(lines, v));
    }

    [[gnu::always_inline]] void transpose_to(LineSums<S, Length, Count>& other) const {
#pragma GCC unroll 32
        for (int u = 0; u < other.NV; ++u)
#pragma GCC unroll 32
            for (int v = 0; v < NV; ++v) {
                typename S::V square[S::W];
#pragma GCC unroll 8
                for (int i = 0; i < S::W; ++i)
                    square[i] = u * S::W + i < Count ? sums[u * S::W + i][v] : S::all(0.0);
                S::transpose(square);
#pragma GCC unroll 8
                for (int i = 0; i < S::W; ++i)
                    if (v * S::W + i < Length)
                        other.sums[v * S::W + i][u] = square[i];
            }
    }
};

// The k loop, with the order of its sums and its prefetches.
template <class S, int Rows, int Cols, Order O, Schedule P>
[[gnu::always_inline]] inline void panel_update(LineSums<S, Cols, Rows>& tile, i64 k,
                                                Operands& at) {
    using Columns = LineSums<S, Cols, Rows>;
    k_loop<S, Columns::NV, Cols, O, true, Columns::edge, P>(tile.sums, k, at);
}

// The N steps of a tile's diagonal. `t` points to them in the triangle's panel, `x` in the other,
// where a multiplication reads them and a solve writes them.
template <bool Solve, bool Before, class S, int N, int Length>
[[gnu::always_inline]] inline void triangle(LineSums<S, N, Length>& lines, const double* t,
                                            double* x) {
    using L = LineSums<S, N, Length>;
#pragma GCC unroll 32
    for (int i = 0; i < N; ++i) {
        const int step = Solve && !Before ? N - 1 - i : i;
        typename S::V factor[L::NV];
#pragma GCC unroll 32
        for (int v = 0; v < L::NV; ++v)
            if constexpr (Solve) {
                factor[v] = S::mul(lines.sums[step][v], S::all(Scalar::load(t + step * N + step)));
                lines.sums[step][v] = factor[v];
                store_rows<S, L::NV, L::edge>(x + step * Length, v, L::last, factor[v]);
            } else {
                factor[v] = L::load(x + step * Length, v);
            }
#pragma GCC unroll 32
        for (int line = 0; line < N; ++line)
            if (line == step ? !Solve : (step < line) == Before) {
                const typename S::V element = S::all(Scalar::load(t + step * N + line));
#pragma GCC unroll 32
                for (int v = 0; v < L::NV; ++v)
                    lines.sums[line][v] = S::fma(factor[v], element, lines.sums[line][v]);
            }
    }
}

// `diagonal` is the diagonal step of the tile's first line. Out of line, and by its k loop rather
// than by K: a kernel and its strict twin share most shapes. Returns how far the stream over A has
// come.
template <class S, Variant V, int Rows, int Cols, auto Update>
[[gnu::noinline]] i64 triangular_tile(i64 k, i64 diagonal, double start, double* a, double* b,
                                      double* c, i64 ldc, i64 next_at) {
    using Columns = LineSums<S, Cols, Rows>;
    constexpr bool left = V.left(), before = V.before();
    const i64 first = before ? 0 : diagonal + (left ? Rows : Cols);
    const i64 steps = before ? diagonal : k - first;
    double *const a_square = a + diagonal * Rows, *const b_square = b + diagonal * Cols;
    Operands at{.a = a + first * Rows,
                .a_step = Rows,
                .b = b + first * Cols,
                .b_step = Cols,
                .c = c,
                .ldc = ldc,
                .last = Columns::last,
                .next = a_square,
                .next_at = next_at};

    Columns tile;
    set_all<S, Columns::NV, Cols>(tile.sums, start);
    if constexpr (before || V.solve)
        Update(tile, steps, at);
    if constexpr (V.solve)
        tile.add(c, ldc);
    if constexpr (left) {
        LineSums<S, Rows, Cols> rows;
        tile.transpose_to(rows);
        triangle<V.solve, before>(rows, a_square, b_square);
        rows.transpose_to(tile);
    } else {
        triangle<V.solve, before>(tile, b_square, a_square);
    }
    if constexpr (!before && !V.solve)
        Update(tile, steps, at);
    write_c<S, Columns::NV, Cols, Columns::edge, Beta::zero>(tile.sums, at);
    return at.next_at;
}

template <class K, Variant V>
void triangular_kernel(i64 m, i64 n, i64 k, double* a, double* b, double* c, i64 ldc, i64 offset) {
    constexpr bool left = V.left(), backward = V.solve && !V.before();
    constexpr auto down = backward && left ? Direction::backward : Direction::forward;
    constexpr auto across = backward && !left ? Direction::backward : Direction::forward;
    constexpr double start = K::start(V);
    const i64 diagonal = backward ? k - offset - (left ? m : n) : offset;

    cut<K::m_r, down>(m, [&]<int Rows>(i64 i, Lines<Rows>) {
        i64 next_at = 0;
        cut<K::n_r, across>(n, [&]<int Cols>(i64 j, Lines<Cols>) {
            constexpr auto update = K::template update<V, Rows, Cols>;
            const i64 step = diagonal + (left ? i : j);
            if constexpr (Rows == K::m_r && Cols == K::n_r)
                ask_for<Stream{0}>(b + j * k + (V.before() ? 0 : step * Cols),
                                   K::b_lines_per_full_tile * cache_line);
            if constexpr (K::c_spacing > 0)
                for (int column = 0; column < Cols; ++column)
                    for (int v = 1; v < Rows / K::S::W; ++v)
                        prefetch<Fetch::write>(c + i + Rows - 1 + (j + column) * ldc,
                                               v * K::c_spacing);
            next_at = triangular_tile<typename K::S, V, Rows, Cols, update>(
                k, step, start, a + i * k, b + j * k, c + i + j * ldc, ldc, next_at);
        });
    });
}

} // namespace
} // namespace vorn

#define VORN_TRIANGULAR_KERNEL(name, K, variant)                                                   \
    void name(const i64* m, const i64* n, const i64* k, const double*, double* a, double* b,       \
              double* c, i64 ldc, i64 offset) {                                                    \
        triangular_kernel<K, variant>(*m, *n, *k, a, b, c, ldc, offset);                           \
    }
