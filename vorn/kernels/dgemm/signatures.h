// The argument lists that the drivers and the kernels of all code paths share.
#pragma once

#include "kernels/index.h"

namespace vorn {

// C := alpha * op(A) * op(B) + beta * C
using Dgemm = void(const char* transa, const char* transb, const i64* m, const i64* n, const i64* k,
                   const double* alpha, const double* a, const i64* lda, const double* b,
                   const i64* ldb, const double* beta, double* c, const i64* ldc);

// C := beta * C. Beta 0 stores +0.0 without reading C.
using DgemmScale = void(const i64* m, const i64* n, const double* beta, double* c, const i64* ldc);

} // namespace vorn
