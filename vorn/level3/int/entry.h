// The public entries of the integer products (vorn/vorn.h): the check of their arguments, the
// verbose line, and the step from 32-bit counts to the library's own.
#pragma once

#include "level3/int/records.h"
#include "vorn/vorn.h"

#define VORN_ENTRY_PARAMETERS(Types)                                                               \
    const char *transa, const char *transb, const char *offsetc, const int *m, const int *n,       \
        const int *k, const float *alpha, const typename Types::A *a, const int *lda,              \
        const typename Types::Offset *ao, const typename Types::B *b, const int *ldb,              \
        const typename Types::Offset *bo, const float *beta, std::int32_t *c, const int *ldc,      \
        const std::int32_t *co

// Report the position of the first wrong argument to the error handler and give 1; else 0.
int vorn_blas_gemm_s8u8s32_check_args(VORN_ENTRY_PARAMETERS(vorn::S8U8));
int vorn_blas_gemm_s16s16s32_check_args(VORN_ENTRY_PARAMETERS(vorn::S16S16));
