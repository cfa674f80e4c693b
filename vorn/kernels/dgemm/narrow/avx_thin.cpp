#include "kernels/dgemm/narrow/small.h"
#include "kernels/dgemm/narrow/tiny.h"

using namespace vorn;

namespace {

constexpr Order first_column{.chains = 8, .turn = 16, .join = {4, 2, 1}};
constexpr Order second_column{.chains = 4, .turn = 16, .join = {2, 1}};

} // namespace

VORN_SCALE_C(vorn_blas_avx_dgemm_scale_c, Avx)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_small, small_by_pairs<Avx, first_column, second_column, false>)

VORN_THIN_DGEMM(vorn_blas_avx_dgemm_tiny_k1, tiny<Avx, 1>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_tiny_k2, tiny<Avx, 2>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_tiny_k3, tiny<Avx, 3>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_tiny_k4, tiny<Avx, 4>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_tiny_k5, tiny<Avx, 5>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_tiny_k6, tiny<Avx, 6>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_tiny_k7, tiny<Avx, 7>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_tiny_k8, tiny<Avx, 8>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_tiny_k9, tiny<Avx, 9>)
VORN_THIN_DGEMM(vorn_blas_avx_dgemm_tiny_k10, tiny<Avx, 10>)
