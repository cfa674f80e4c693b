// C := alpha * op(A) * op(B) + beta * C in double precision, on the calling thread. Matrices are
// stored by columns; op(A) is m x k and op(B) is k x n. The arguments are not checked.
#pragma once

#include "kernels/dgemm/signatures.h"

// On this processor's code path.
vorn::Dgemm vorn_blas_xdgemm;

vorn::Dgemm vorn_blas_avx512_xdgemm, vorn_blas_avx512_zep_xdgemm, vorn_blas_avx2_xdgemm,
    vorn_blas_avx_xdgemm, vorn_blas_sse42_xdgemm, vorn_blas_ssse3_xdgemm, vorn_blas_generic_xdgemm,
    vorn_blas_repro_xdgemm;
