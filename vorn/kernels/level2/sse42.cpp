#include "kernels/level2/dgemv.h"
#include "kernels/level2/dger.h"

using namespace vorn;

VORN_DGEMV_KERNEL(vorn_blas_sse42_dgemv_kernel, Sse, to_avx_sub_kernels)

VORN_DGER_KERNEL(vorn_blas_sse42_dger_kernel, packing_x<by_groups<Sse>>)
