// The arguments of a double-precision product as a value that can be cut into blocks.
//
//     for (i64 j = 0; j < whole.n; j += n_block)
//         whole.columns(j, n_block).give_to(routine);
#pragma once

#include "kernels/dgemm/signatures.h"

namespace vorn::narrow {

struct Product {
    char transa, transb;
    i64 m, n, k;
    double alpha = 1;
    const double* a = nullptr;
    i64 lda = 0;
    const double* b = nullptr;
    i64 ldb = 0;
    double beta = 1;
    double* c = nullptr;
    i64 ldc = 0;

    bool is_empty() const { return m < 1 || n < 1; }
    bool a_is_plain() const { return is_letter(transa, 'N'); }
    bool b_is_plain() const { return is_letter(transb, 'N'); }

    // Up to `most` of them, from `first` on.
    Product rows(i64 first, i64 most) const;
    Product columns(i64 first, i64 most) const;
    // Beta belongs to the first step: later blocks add.
    Product steps(i64 first, i64 most) const;

    // For a routine whose arguments begin as those of a Dgemm.
    auto give_to(auto* routine, auto... more) const {
        return routine(&transa, &transb, &m, &n, &k, &alpha, a, &lda, b, &ldb, &beta, c, &ldc,
                       more...);
    }

    // Scales C and makes beta 1. Kernels that can overwrite C keep a beta of 0, if they are to run.
    void apply_beta(DgemmScale* scale_c, bool kernels_overwrite = false);
};

} // namespace vorn::narrow

// The parameters of a Dgemm, and the Product that they make.
#define VORN_DGEMM_PARAMETERS                                                                      \
    const char *transa, const char *transb, const i64 *m, const i64 *n, const i64 *k,              \
        const double *alpha, const double *a, const i64 *lda, const double *b, const i64 *ldb,     \
        const double *beta, double *c, const i64 *ldc
#define VORN_DGEMM_PRODUCT                                                                         \
    Product {                                                                                      \
        *transa, *transb, *m, *n, *k, *alpha, a, *lda, b, *ldb, *beta, c, *ldc                     \
    }

#define VORN_NARROW_DGEMM(name, body, table)                                                       \
    void name(VORN_DGEMM_PARAMETERS) {                                                             \
        body(table, VORN_DGEMM_PRODUCT);                                                           \
    }
