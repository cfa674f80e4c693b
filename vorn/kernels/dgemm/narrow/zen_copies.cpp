#include "kernels/dgemm/narrow/zen.h"

using namespace vorn;

VORN_DENSE_COPY(vorn_blas_generic_dgemm_copyan_bdz, copy_a<Zen<Avx>, 'N'>)
VORN_DENSE_COPY(vorn_blas_generic_dgemm_copyat_bdz, copy_a<Zen<Avx>, 'T'>)
VORN_DENSE_COPY(vorn_blas_generic_dgemm_copybn_bdz, copy_b<Zen<Avx>, 'N'>)
VORN_DENSE_COPY(vorn_blas_generic_dgemm_copybt_bdz, copy_b<Zen<Avx>, 'T'>)

VORN_DENSE_COPY(vorn_blas_repro_dgemm_copyan_bdz, copy_a<Zen<Avx>, 'N'>)
VORN_DENSE_COPY(vorn_blas_repro_dgemm_copybn_bdz, copy_b<Zen<Avx>, 'N'>)
