#include "support/vectors.h"

#include <cmath>

namespace vorn::test {

GemvOperands::GemvOperands(char trans, i64 m, i64 n, GemvLayout layout, double (*values)())
    : m(m), n(n), a(trans, is_letter(trans, 'N') ? m : n, is_letter(trans, 'N') ? n : m,
                    {layout.gap, layout.a}),
      x(a.cols, layout.incx, layout.x), y(a.rows, layout.incy, layout.y) {
    a.fill(values), x.cells.fill(values), y.cells.fill(values);
}

Spread GemvOperands::plain(double alpha, double beta, bool fused) const {
    Spread result = y;
    for (i64 i = 0; i < a.rows && a.cols > 0; ++i) {
        double sum = beta == 0 ? 0 : beta * y[i];
        for (i64 p = 0; p < a.cols && alpha != 0; ++p)
            sum = fused ? std::fma(a(i, p), alpha * x[p], sum) : sum + a(i, p) * (alpha * x[p]);
        result.set(i, sum);
    }
    return result;
}

} // namespace vorn::test
