// The routines behind vorn_blas_xdgemm on code paths 4, 3 and 2. They run on the calling thread.
//
//     vorn_dgemm_block_desc desc;
//     vorn_blas_avx_dgemm_desc_clear(&desc);
//     vorn_blas_avx_dgemm_desc_init(&desc);
//     vorn_blas_avx_dgemm_blocked(transa, ..., ldc, strategy::CHOOSE, &desc);
#pragma once

#include "kernels/dgemm/signatures.h"
#include "level3/narrow/records.h"

namespace vorn::narrow {

using SetDesc = void(vorn_dgemm_block_desc* desc);

// The loop nest for a product whose block sizes are chosen.
using Strategy = std::int32_t(const char* transa, const char* transb, const i64* m, const i64* n,
                              const i64* k, const double* alpha, const double* a, const i64* lda,
                              const double* b, const i64* ldb, const double* beta, double* c,
                              const i64* ldc, const vorn_dgemm_block_desc* desc);

// A Dgemm on packed blocks; without memory for them, on the caller's arrays. Gives 0, or 1 with C
// untouched for a loop nest that the descriptor's row doesn't have.
using Blocked = std::int32_t(const char* transa, const char* transb, const i64* m, const i64* n,
                             const i64* k, const double* alpha, const double* a, const i64* lda,
                             const double* b, const i64* ldb, const double* beta, double* c,
                             const i64* ldc, std::int32_t code, vorn_dgemm_block_desc* desc);

using Release = void(void* block);

} // namespace vorn::narrow

// `_init` copies this processor's row, and leaves the rest.
vorn::narrow::SetDesc vorn_blas_avx_dgemm_desc_clear, vorn_blas_avx_dgemm_desc_init,
    vorn_blas_sse42_dgemm_desc_clear, vorn_blas_sse42_dgemm_desc_init,
    vorn_blas_ssse3_dgemm_desc_clear, vorn_blas_ssse3_dgemm_desc_init;

vorn::narrow::Strategy vorn_blas_avx_dgemm_strategy, vorn_blas_sse42_dgemm_strategy,
    vorn_blas_ssse3_dgemm_strategy;

vorn::narrow::Blocked vorn_blas_avx_dgemm_blocked, vorn_blas_sse42_dgemm_blocked,
    vorn_blas_ssse3_dgemm_blocked;

vorn::narrow::Release vorn_blas_avx_dgemm_release, vorn_blas_sse42_dgemm_release,
    vorn_blas_ssse3_dgemm_workspace_free;

// Each passes the call to the tiny routine for its k, and does nothing for a k outside 1 to 10.
vorn::Dgemm vorn_blas_avx_dgemm_tiny, vorn_blas_sse42_dgemm_tiny, vorn_blas_ssse3_dgemm_tiny;
