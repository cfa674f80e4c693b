// Operands for the tests of the double-precision routines, and the plain loop that they must equal.
//
//     Stored a('T', m, k, {.gap = 1}), b('N', k, n), c('N', m, n, {.gap = 3});
//     a.fill(small_integers), b.fill(small_integers), c.fill(small_integers);
//     Stored expected = c;
//     plain_product(2, a, b, 1, expected);
//     routine(&a.letter, ..., a.data(), &a.ld, ...);
//     EXPECT_TRUE(equal(c, expected));
#pragma once

#include "kernels/index.h"
#include "support/guarded.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>

namespace vorn::test {

constexpr double NOT_A_NUMBER = std::numeric_limits<double>::quiet_NaN();

// Each call gives the next of a sequence that is the same in every run.
double small_integers(); // -3 to 3: every sum of their products is exact
double random_reals();   // -1 to 1, with all bits in use

struct Storage {
    i64 gap = 0; // between the columns
    Placement placement = {};
};

// op(X) of rows x cols, for an X that is stored by columns and transposed for every letter but N.
// Its last element lies before a protected page. Elements and gaps begin as NaN.
class Stored {
public:
    Stored(char letter, i64 rows, i64 cols, Storage storage = {});
    Stored(const Stored& other);

    double* data() const { return cells_.data(); }
    double operator()(i64 i, i64 j) const;
    void set(i64 i, i64 j, double value);
    Stored& fill(const std::function<double()>& next);
    bool gaps_are_untouched() const;

    const char letter;
    const i64 rows, cols, ld;

private:
    double* cell(i64 i, i64 j) const;

    Storage storage_;
    Guarded<double> cells_;
};

// c := alpha * a * b + beta * c. With beta 0 it doesn't read c, with alpha 0 neither a nor b.
void plain_product(double alpha, const Stored& a, const Stored& b, double beta, Stored& c);

// Both name the first element that differs, and want the gaps of `actual` untouched. NaN equals
// NaN. The first takes zeros of either sign as equal.
testing::AssertionResult equal(const Stored& actual, const Stored& expected);
testing::AssertionResult same_bits(const Stored& actual, const Stored& expected);

} // namespace vorn::test
