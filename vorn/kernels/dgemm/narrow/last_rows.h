// The rows of a block that don't fill a strip of A: each element of C is one dot product. Columns
// go in fours, then one by one.
#pragma once

#include "kernels/dgemm/narrow/spaced_strips.h"
#include "kernels/dgemm/narrow/thin.h"
#include "kernels/dots.h"

namespace vorn {
namespace {

struct LastRows {
    i64 m, k;
    Strided<const double> a; // its lines are the rows
    bool add;
    Dense<double> c;

    template <Order O, int N, class B>
    [[gnu::noinline]] void row(i64 i, i64 first, B b, i64 lead) const {
        const auto sums = dots<Sse, O, N>(k, lead, 0.0, Products{a.from(0, i), b});
#pragma GCC unroll 4
        for (int j = 0; j < N; ++j) {
            double* cell = c.at(i, first + j);
            Scalar::store(cell, add ? sums[j] + Scalar::load(cell) : sums[j]);
        }
    }

    // The columns of C from `first` on, for the first n lines of b. With `Peel`, the chains begin
    // at the first 16-byte boundary of a group's last column.
    template <bool Peel = false, class B>
    void columns(i64 first, i64 n, B b) const {
        const auto lead = [&](i64 j) { return Peel ? aligning_lead(b.at(0, j), k) : 0; };
        const i64 grouped = n / 4 * 4;
        for (i64 j = 0; j < grouped; j += 4)
            for (i64 i = 0; i < m; ++i)
                row<two_chains, 4>(i, first + j, b.from(0, j), lead(j + 3));
        for (i64 j = grouped; j < n; ++j)
            for (i64 i = 0; i < m; ++i)
                if (m == 1)
                    row<eight_chains, 1>(i, first + j, b.from(0, j), lead(j));
                else if (m == 2 && i == 0)
                    row<first_of_pair, 1>(i, first + j, b.from(0, j), lead(j));
                else
                    row<second_of_pair, 1>(i, first + j, b.from(0, j), lead(j));
    }
};

// `Peel` concerns only a B that lies in place and isn't transposed.
template <class StripsOfB, bool Peel>
void last_rows(const LastRows& rows, const char* transb, i64 n, const double* b, i64 ldb,
               bool packed) {
    if (packed)
        StripsOfB{ldb}.each(n, rows.k, [&](auto strip) {
            rows.columns(strip.first, strip.lines, Strided{b + strip.place, strip.width, 1});
        });
    else if (is_letter(*transb, 'N'))
        rows.columns<Peel>(0, n, Dense{b, ldb});
    else
        rows.columns(0, n, Strided{b, ldb, 1});
}

} // namespace
} // namespace vorn

// `width` is that of A's strip.
#define VORN_LAST_ROWS(name, width, ...)                                                           \
    void name(const char*, const char* transb, const i64* m, const i64* n, const i64* k,           \
              const double*, const double* a, const i64*, const double* b, const i64* ldb,         \
              const double* beta, double* c, const i64* ldc, std::int32_t mode) {                  \
        if (*m > 0 && *n > 0)                                                                      \
            __VA_ARGS__({*m, *k, {a, width, 1}, *beta != 0, {c, *ldc}}, transb, *n, b, *ldb,       \
                        mode == 2);                                                                \
    }
