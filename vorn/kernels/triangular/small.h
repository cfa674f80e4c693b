// The triangular and symmetric operations without a buffer. Their loops are the same on all paths;
// only the dot products are rounded differently. A path's `Dots` has
//
//     S                            its vectors
//     dot<order>(seed, x, y, n)    the seed plus n products of two views
//     alone                        the order for a transposed triangle on the left, and for a
//                                  transposed A times B with beta 0
//     symmetric                    for a symmetric A on the left
//     tn[3], tt[3]                 for a transposed A times B, and times a transposed B, with
//                                  another beta: the first row of a pair, the second, a lone one
//     rank_2k[2]                   for the two products of a transposed DSYR2K
//     lower_fuses_alpha            that one's lower triangle rounds beta * C, not alpha * sum
#pragma once

#include "kernels/dots.h"
#include "kernels/triangular/small_rank_update.h"
#include "kernels/triangular/small_routines.h"
#include "kernels/triangular/small_symmetric.h"
#include "kernels/triangular/small_triangular.h"

#define VORN_TRIANGULAR_SMALL(name, routine)                                                       \
    void name(const char* side, const char* uplo, const char* transa, const char* diag,            \
              const i64* m, const i64* n, const double* alpha, const double* a, const i64* lda,    \
              double* b, const i64* ldb) {                                                         \
        if (*m > 0 && *n > 0)                                                                      \
            routine({says(side, 'L'), says(uplo, 'U'), !says(transa, 'N'), !says(diag, 'N'), *m,   \
                     *n, *alpha, Input{a, *lda}, Output{b, *ldb}});                                \
    }

#define VORN_DSYMM_SMALL(name, Dots)                                                               \
    void name(const char* side, const char* uplo, const i64* m, const i64* n, const double* alpha, \
              const double* a, const i64* lda, const double* b, const i64* ldb,                    \
              const double* beta, double* c, const i64* ldc) {                                     \
        dsymm_small<Dots>({says(side, 'L'), says(uplo, 'U'), *m, *n, *alpha, *beta,                \
                           Input{a, *lda}, Input{b, *ldb}, Output{c, *ldc}});                      \
    }

#define VORN_DSYRK_SMALL(name, Dots)                                                               \
    void name(const char* uplo, const char* trans, const i64* n, const i64* k,                     \
              const double* alpha, const double* a, const i64* lda, const double* beta, double* c, \
              const i64* ldc) {                                                                    \
        dgemmt_small<Dots>({Triangle{says(uplo, 'U'), *n}, !says(trans, 'N'), says(trans, 'N'),    \
                            *k, *alpha, *beta, Input{a, *lda}, Input{a, *lda}, Output{c, *ldc}});  \
    }

#define VORN_DSYR2K_SMALL(name, Dots)                                                              \
    void name(const char* uplo, const char* trans, const i64* n, const i64* k,                     \
              const double* alpha, const double* a, const i64* lda, const double* b,               \
              const i64* ldb, const double* beta, double* c, const i64* ldc) {                     \
        dsyr2k_small<Dots>({Triangle{says(uplo, 'U'), *n}, !says(trans, 'N'), says(trans, 'N'),    \
                            *k, *alpha, *beta, Input{a, *lda}, Input{b, *ldb}, Output{c, *ldc}});  \
    }

#define VORN_DGEMMT_SMALL(name, Dots)                                                              \
    void name(const char* uplo, const char* transa, const char* transb, const i64* n,              \
              const i64* k, const double* alpha, const double* a, const i64* lda, const double* b, \
              const i64* ldb, const double* beta, double* c, const i64* ldc) {                     \
        dgemmt_small<Dots>({Triangle{says(uplo, 'U'), *n}, !says(transa, 'N'), !says(transb, 'N'), \
                            *k, *alpha, *beta, Input{a, *lda}, Input{b, *ldb}, Output{c, *ldc}});  \
    }
