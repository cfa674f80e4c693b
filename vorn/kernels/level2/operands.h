// The vectors of these operations, and the arguments of a DGEMV as values.
#pragma once

#include "kernels/view.h"

namespace vorn {
namespace {

// As a routine gets it: `data` is the lowest address, where a negative increment ends.
template <class T>
struct Vector {
    T* data;
    i64 length, inc;

    Strided<T> view() const { return {inc < 0 ? data + (1 - length) * inc : data, inc}; }
    Vector part(i64 first, i64 count) const {
        return {view().at(inc < 0 ? first + count - 1 : first), count, inc};
    }
};

template <class T>
Vector(T*, i64, i64) -> Vector<T>;

// y += alpha * op(A) * x
struct Gemv {
    bool transposed;
    double alpha;
    Dense<const double> a;
    Vector<const double> x;
    Vector<double> y;

    static Gemv of(char trans, i64 m, i64 n, double alpha, const double* a, i64 lda,
                   const double* x, i64 incx, double* y, i64 incy) {
        const bool transposed = !is_letter(trans, 'N');
        return {transposed,
                alpha,
                {a, lda},
                {x, transposed ? m : n, incx},
                {y, transposed ? n : m, incy}};
    }

    i64 m() const { return transposed ? x.length : y.length; }
    i64 n() const { return transposed ? y.length : x.length; }
    bool is_dense() const { return x.inc == 1 && y.inc == 1; }

    // The product with some of A's rows or columns.
    Gemv rows(i64 first, i64 count) const { return with(a.from(first), transposed, first, count); }
    Gemv columns(i64 first, i64 count) const {
        return with(a.from(0, first), !transposed, first, count);
    }

private:
    Gemv with(Dense<const double> block, bool cuts_x, i64 first, i64 count) const {
        return {transposed, alpha, block, cuts_x ? x.part(first, count) : x,
                cuts_x ? y : y.part(first, count)};
    }
};

template <class From, class To>
void copy_vector(i64 count, From from, To to) {
    for (i64 i = 0; i < count; ++i)
        Scalar::store(to.at(i), Scalar::load(from.at(i)));
}

} // namespace
} // namespace vorn
