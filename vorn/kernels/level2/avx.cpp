#include "kernels/level2/dgemv.h"
#include "kernels/level2/dger.h"

using namespace vorn;

// No step depends on an address, so the kernel is its own reproducible twin.
VORN_DGEMV_KERNEL(vorn_blas_avx_dgemv_kernel, Avx, to_avx_sub_kernels)
VORN_DGEMV_KERNEL(vorn_blas_avx_dgemv_kernel_repro, Avx, to_avx_sub_kernels)

VORN_DGER_KERNEL(vorn_blas_avx_dger_kernel, packing_x<by_groups<Avx>>)
