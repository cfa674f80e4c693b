// DGEMM on a wide code path: hands the product to its road, and walks the unpacked one.
#pragma once

#include "level3/wide/paths.h"
#include "service/repro.h"

namespace vorn::wide {

// Two halves are better than a full block and a thin one.
inline i64 next_block(i64 rest, Cut cut) {
    return rest >= 2 * cut.block ? cut.block : rest > cut.whole ? (rest + 1) / 2 : rest;
}

// Every letter but T and C counts as N here. The k blocks show in the bits: each is summed apart
// and added to C.
template <class Path>
void unpacked(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c) {
    const i64 m = c.rows, n = c.cols, k = a.cols;
    if (m < 1 || n < 1)
        return;
    if (k < 1 || params.alpha == 0)
        return Path::scale_c(c, &params.beta);

    const auto slot_of = [](char letter) {
        return is_letter(letter, 'C') ? 3 : is_letter(letter, 'T') ? 1 : 0;
    };
    const int a_slot = slot_of(*params.transa), b_slot = slot_of(*params.transb);
    const auto kernel_for = [&](double beta) {
        return Path::unpacked_kernels[(beta == 0 ? 0 : beta == 1 ? 16 : 32) + 4 * a_slot + b_slot];
    };
    const auto at = [](const Matrix& x, bool transposed, i64 i, i64 j) {
        return static_cast<double*>(x.data) + (transposed ? j + i * x.ld : i + j * x.ld);
    };
    const auto [k_cut, n_cut] = Path::unpacked_cuts[a_slot != 0][b_slot != 0];

    for (i64 p = 0, kb; p < k; p += kb) {
        kb = next_block(k - p, k_cut);
        UnpackedKernel* const kernel = kernel_for(p == 0 ? params.beta : 1);
        for (i64 i = 0, mb; i < m; i += mb) {
            mb = next_block(m - i, UNPACKED_M_CUT);
            for (i64 j = 0, nb; j < n; j += nb) {
                nb = next_block(n - j, n_cut);
                kernel(mb, nb, kb, &params.alpha, at(a, a_slot, i, p), a.ld, at(b, b_slot, p, j),
                       b.ld, &params.beta, at(c, false, i, j), c.ld);
            }
        }
    }
}

template <class Path>
void xdgemm(const char* transa, const char* transb, const i64* m, const i64* n, const i64* k,
            const double* alpha, const double* a, const i64* lda, const double* b, const i64* ldb,
            const double* beta, double* c, const i64* ldc) {
    const Road road = Path::road({*transa, *transb, *m, *n, *k, *alpha, *beta, repro_is_strict()});
    if (road == Road::none)
        return;
    if (road == Road::small)
        return Path::dgemm_small(transa, transb, m, n, k, alpha, a, lda, b, ldb, beta, c, ldc);
    if constexpr (requires { Path::tn_dot; }) {
        if (road == Road::tn_dot || road == Road::two_columns)
            return (road == Road::tn_dot ? Path::tn_dot : Path::nn_n2)(m, n, k, alpha, a, lda, b,
                                                                       ldb, beta, c, ldc);
    } else if (road == Road::six_by_six) {
        return (*beta == 0 ? Path::nn_m6k6_b0 : Path::nn_m6k6_bx)(transa, transb, m, n, k, alpha, a,
                                                                  lda, b, ldb, beta, c, ldc);
    }

    Params params{.transa = transa,
                  .transb = transb,
                  .alpha = *alpha,
                  .beta = *beta,
                  .transa_code = transposition_code(transa),
                  .transb_code = transposition_code(transb)};
    Matrix op_a = describe(transa, *m, *k, a, sizeof(double), *lda);
    const Matrix op_b = describe(transb, *k, *n, b, sizeof(double), *ldb);
    const Matrix result = describe(nullptr, *m, *n, c, sizeof(double), *ldc);
    Desc desc;
    Path::init_blocking(desc.blocking);
    if (road == Road::unpacked)
        desc.blocking.copy_mode = Blocking::unpacked;
    Path::init_desc(params, op_a, op_b, &result, desc.blocking, desc);
    if (road == Road::scaling)
        desc.slot1(result, &params.beta);
    else
        desc.driver(params, op_a, op_b, &result, nullptr, desc);
}

} // namespace vorn::wide
