// The arguments of a product as one record, and the macro that gives a template its names.
#pragma once

#include "kernels/dgemm/narrow/thin.h"
#include "kernels/update.h"

namespace vorn {
namespace {

// It holds the addresses: an argument that a routine doesn't use isn't read.
struct DgemmCall {
    const char *transa, *transb;
    const i64 &m, &n, &k;
    const double& alpha;
    const double* a;
    const i64& lda;
    const double* b;
    const i64& ldb;
    const double& beta;
    double* c;
    const i64& ldc;
};

} // namespace
} // namespace vorn

#define VORN_THIN_DGEMM(name, ...)                                                                 \
    void name(const char* transa, const char* transb, const i64* m, const i64* n, const i64* k,    \
              const double* alpha, const double* a, const i64* lda, const double* b,               \
              const i64* ldb, const double* beta, double* c, const i64* ldc) {                     \
        __VA_ARGS__({transa, transb, *m, *n, *k, *alpha, a, *lda, b, *ldb, *beta, c, *ldc});       \
    }
