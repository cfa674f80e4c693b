// A += alpha * x * y^T: column j gains x times alpha * y(j). However the work is cut, an element
// gets the same roundings.
#pragma once

#include "kernels/level2/operands.h"
#include "kernels/level2/routines.h"
#include "kernels/update.h"

#include <algorithm>

namespace vorn {
namespace {

struct Ger {
    double alpha;
    Vector<const double> x, y;
    Dense<double> a;
};

// With `SkipZero`, alpha 0 reads nothing.
template <class S, bool SkipZero>
void daxpy(double alpha, Vector<const double> x, Vector<double> y) {
    if (SkipZero && alpha == 0)
        return;
    if (x.inc == 1 && y.inc == 1)
        update<S, 1>(x.length, 1, Dense{x.data}, 1.0, Dense{&alpha}, Dense{y.data});
    else
        update<OneLane<S>, 1>(x.length, 1, x.view(), 1.0, Dense{&alpha}, y.view());
}

// Four columns share the loads of an x of increment 1.
template <class S>
void by_groups(const Ger& g) {
    cut<4>(g.y.length, [&](i64 j, auto columns) {
        const Dense factors{g.y.view().at(j), g.y.inc}; // lines of one element
        update_pass<S, 1, columns()>(g.x.length, Dense{g.x.data}, g.alpha, factors, g.a.from(0, j));
    });
}

template <Daxpy* Add, bool SkipZeros>
void by_daxpy(const Ger& g) {
    const i64 unit = 1;
    for (i64 j = 0; j < g.y.length; ++j) {
        const double y = Scalar::load(g.y.view().at(j)), factor = g.alpha * y;
        if (!SkipZeros || y != 0)
            Add(&g.x.length, &factor, g.x.data, &g.x.inc, g.a.at(0, j), &unit);
    }
}

// Hands on a strided x as dense copies, block by block.
template <void Columns(const Ger&)>
void packing_x(const Ger& g) {
    if (g.x.inc == 1)
        return Columns(g);
    constexpr i64 rows = 512;
    alignas(64) double buffer[rows];
    for (i64 first = 0; first < g.x.length; first += rows) {
        const i64 count = std::min(rows, g.x.length - first);
        copy_vector(count, g.x.view().from(first), Dense{buffer});
        Columns({g.alpha, {buffer, count, 1}, g.y, g.a.from(first)});
    }
}

} // namespace
} // namespace vorn

#define VORN_DGER_KERNEL(name, ...)                                                                \
    void name(const i64* m, const i64* n, const double* alpha, const double* x, const i64* incx,   \
              const double* y, const i64* incy, double* a, const i64* lda) {                       \
        if (*m > 0 && *n > 0 && *alpha != 0)                                                       \
            __VA_ARGS__({*alpha, {x, *m, *incx}, {y, *n, *incy}, {a, *lda}});                      \
    }

#define VORN_DAXPY_KERNEL(name, ...)                                                               \
    void name(const i64* n, const double* alpha, const double* x, const i64* incx, double* y,      \
              const i64* incy) {                                                                   \
        __VA_ARGS__(*alpha, {x, *n, *incx}, {y, *n, *incy});                                       \
    }
