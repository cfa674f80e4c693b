// What every DGEMV kernel does around the arithmetic: it applies beta, and hands the product to a
// route, which may copy strided vectors for its sub-kernels block by block.
#pragma once

#include "kernels/level2/operands.h"
#include "kernels/level2/routines.h"
#include "kernels/update.h"

#include <algorithm>

namespace vorn {
namespace {

// y * beta^count for an increment of 0. The factors go round the lanes of a vector {y, 1, ...}:
// four rounds at a time, and on four lanes then single rounds.
template <class S>
double scaled_repeatedly(double y, double beta, i64 count) {
    constexpr int lanes = S::W == 2 ? 2 : 4;
    const auto take = [&](i64 rounds) {
        double other = 1;
        for (i64 round = 0; round < rounds; ++round)
            y *= beta, other *= beta;
        y = lanes == 2 ? y * other : (y * other) * (other * other);
        count -= rounds * lanes;
    };
    take(count / (4 * lanes) * 4);
    if (lanes == 4)
        take(count / lanes);
    for (; count > 0; --count)
        y *= beta;
    return y;
}

template <class S, class Route>
void dgemv(const Gemv& g, double beta, Route route) {
    if (g.m() < 1 || g.n() < 1)
        return;
    if (g.y.inc == 1)
        scale<S>(g.y.length, 1, beta, Dense{g.y.data});
    else if (g.y.inc != 0 || beta == 0 || beta == 1)
        scale<Scalar>(g.y.length, 1, beta, g.y.view());
    else
        Scalar::store(g.y.data, scaled_repeatedly<S>(Scalar::load(g.y.data), beta, g.y.length));
    if (g.alpha != 0)
        route(g);
}

inline void call(DgemvSubKernel* sub, const Gemv& g) {
    const i64 m = g.m(), n = g.n();
    sub(&m, &n, &g.alpha, g.a.data, &g.a.distance, g.x.data, g.y.data);
}

inline void call(StridedDgemvSubKernel* sub, const Gemv& g) {
    const i64 m = g.m(), n = g.n(), inc = g.transposed ? g.y.inc : g.x.inc;
    sub(&m, &n, &g.alpha, g.a.data, &g.a.distance, g.x.data, &inc, g.y.data);
}

enum class Along { rows, columns };

// work(block) for blocks of A's rows or columns, with their part of a vector in the buffer.
template <Along Cut, class Work>
void in_blocks(const Gemv& g, double* buffer, i64 size, Work work) {
    constexpr bool rows = Cut == Along::rows;
    const i64 all = rows ? g.m() : g.n();
    for (i64 first = 0; first < all; first += size) {
        const i64 count = std::min(size, all - first);
        Gemv block = rows ? g.rows(first, count) : g.columns(first, count);
        if (rows == g.transposed) {
            copy_vector(count, block.x.view(), Dense{buffer});
            block.x = {buffer, count, 1};
            work(block);
        } else {
            const auto y = block.y.view();
            copy_vector(count, y, Dense{buffer});
            block.y = {buffer, count, 1};
            work(block);
            copy_vector(count, Dense{buffer}, y);
        }
    }
}

// The size shows in the result: a transposed product is rounded into y after each block of rows.
template <class SubKernel>
void rows_on_stack(const Gemv& g, SubKernel* sub) {
    constexpr i64 rows = 1000;
    alignas(64) double buffer[rows];
    in_blocks<Along::rows>(g, buffer, rows, [&](const Gemv& block) { call(sub, block); });
}

// The route to a sub-kernel that takes no increment.
inline void on_stack(const Gemv& g, DgemvSubKernel* sub) {
    if (g.is_dense())
        return call(sub, g);
    constexpr i64 columns = 128;
    alignas(64) double buffer[columns];
    in_blocks<Along::columns>(g, buffer, columns,
                              [&](const Gemv& block) { rows_on_stack(block, sub); });
}

// That of paths 4 and 3.
inline void to_avx_sub_kernels(const Gemv& g) {
    const bool odd = g.a.distance % 2 != 0;
    if (g.transposed)
        on_stack(g, odd ? vorn_blas_avx_dgemv_t_lda_odd : vorn_blas_avx_dgemv_t_lda_even);
    else
        on_stack(g, odd ? vorn_blas_avx_dgemv_n_lda_odd : vorn_blas_avx_dgemv_n_lda_even);
}

} // namespace
} // namespace vorn

#define VORN_DGEMV_KERNEL(name, S, ...)                                                            \
    void name(const char* trans, const i64* m, const i64* n, const double* alpha, const double* a, \
              const i64* lda, const double* x, const i64* incx, const double* beta, double* y,     \
              const i64* incy, std::int32_t) {                                                     \
        dgemv<S>(Gemv::of(*trans, *m, *n, *alpha, a, *lda, x, *incx, y, *incy), *beta,             \
                 __VA_ARGS__);                                                                     \
    }
