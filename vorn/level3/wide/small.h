// A whole operation on the caller's arrays, for a driver that got no buffer.
#pragma once

#include "level3/wide/paths.h"

namespace vorn::wide {

template <class Path>
void l3_small(const Params& params, const Matrix& a, const Matrix& b, const Matrix* c) {
    const auto data = [](const Matrix& matrix) { return static_cast<double*>(matrix.data); };
    Path::dgemm_small(params.transa, params.transb, &c->rows, &c->cols, &a.cols, &params.alpha,
                      data(a), &a.ld, data(b), &b.ld, &params.beta, data(*c), &c->ld);
}

} // namespace vorn::wide
