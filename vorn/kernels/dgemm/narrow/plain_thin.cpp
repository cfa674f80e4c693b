#include "kernels/dgemm/narrow/small.h"

using namespace vorn;

VORN_SCALE_C(vorn_blas_generic_dgemm_scale_c, Sse)
VORN_SCALE_C(vorn_blas_repro_dgemm_scale_c, Sse)

VORN_THIN_DGEMM(vorn_blas_generic_dgemm_small, small_by_four_rows<true>)
VORN_THIN_DGEMM(vorn_blas_repro_dgemm_small, small_by_four_rows<false>)
