// Vectors for the tests of DGEMV and DGER.
#pragma once

#include "support/doubles.h"

#include <cstdlib>

namespace vorn::test {

// Laid out as an increment asks, with NaN between the elements.
class Spread {
public:
    Spread(i64 length, i64 inc, Placement placement = {})
        : length(length), inc(inc),
          cells('N', 1, inc == 0 ? 1 : length, {std::abs(inc) - 1, placement}) {}

    double* data() const { return cells.data(); }
    double operator[](i64 i) const { return cells(0, cell(i)); }
    void set(i64 i, double value) { cells.set(0, cell(i), value); }

    const i64 length, inc;
    Stored cells;

private:
    i64 cell(i64 i) const { return inc > 0 ? i : inc < 0 ? length - 1 - i : 0; }
};

struct GemvLayout {
    i64 incx = 1, incy = 1, gap = 0;
    Placement a = {}, x = {}, y = {};
};

// The operands of y := alpha * op(A) * x + beta * y. `a` is op(A); m and n are those of A.
struct GemvOperands {
    GemvOperands(char trans, i64 m, i64 n, GemvLayout layout, double (*values)());

    // For a routine with the eleven arguments first.
    template <class Function, class... More>
    void run(Function routine, double alpha, double beta, More... more) {
        routine(&a.letter, &m, &n, &alpha, a.data(), &a.ld, x.data(), &x.inc, &beta, y.data(),
                &y.inc, more...);
    }

    // The result when each element of y gains its products with alpha * x one by one.
    Spread plain(double alpha, double beta, bool fused = false) const;

    const i64 m, n;
    Stored a;
    Spread x, y;
};

} // namespace vorn::test
