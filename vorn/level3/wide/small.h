// A whole operation on the caller's arrays, for a driver that got no buffer.
#pragma once

#include "level3/wide/blocks.h"
#include "level3/wide/paths.h"

namespace vorn::wide {

// An unknown operation is taken for DGEMM.
template <class Path>
void l3_small(const Params& params, const Matrix& a, const Matrix& b, const Matrix* c) {
    const double *alpha = &params.alpha, *beta = &params.beta;
    const auto dgemmt = [&](const char* transa, const char* transb, const Matrix& x,
                            const Matrix& y) {
        Path::dgemmt_small(params.uplo, transa, transb, &c->rows, &a.cols, alpha, data_of(x), &x.ld,
                           data_of(y), &y.ld, beta, data_of(*c), &c->ld);
    };
    const auto half_of_dsyr2k = [&](const Matrix& x, const Matrix& y) {
        is_letter(*params.transa, 'N') ? dgemmt("N", "T", x, y) : dgemmt("T", "N", x, y);
    };

    switch (params.op) {
    case Params::dsymm:
        return Path::dsymm_small(params.side, params.uplo, &c->rows, &c->cols, alpha, data_of(a),
                                 &a.ld, data_of(b), &b.ld, beta, data_of(*c), &c->ld);
    case Params::dsyrk:
        return Path::dsyrk_small(params.uplo, params.transa, &c->rows, &a.cols, alpha, data_of(a),
                                 &a.ld, beta, data_of(*c), &c->ld);
    case Params::dsyr2k:
        return Path::dsyr2k_small(params.uplo, params.transa, &c->rows, &a.cols, alpha, data_of(a),
                                  &a.ld, data_of(b), &b.ld, beta, data_of(*c), &c->ld);
    case Params::dtrmm:
    case Params::dtrsm:
        return (params.op == Params::dtrmm ? Path::dtrmm_small : Path::dtrsm_small)(
            params.side, params.uplo, params.transa, params.diag, &b.rows, &b.cols, alpha,
            data_of(a), &a.ld, data_of(b), &b.ld);
    case Params::dgemmt:
        return dgemmt(params.transa, params.transb, a, b);
    case Params::dsyr2k_first:
        return half_of_dsyr2k(a, b);
    case Params::dsyr2k_second:
        return half_of_dsyr2k(b, a);
    default:
        return Path::dgemm_small(params.transa, params.transb, &c->rows, &c->cols, &a.cols, alpha,
                                 data_of(a), &a.ld, data_of(b), &b.ld, beta, data_of(*c), &c->ld);
    }
}

} // namespace vorn::wide
