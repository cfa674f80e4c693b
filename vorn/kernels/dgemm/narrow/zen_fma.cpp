#include "kernels/dgemm/narrow/zen.h"

using namespace vorn;

void vorn_blas_generic_dgemm_kernel_zen(const narrow::ZenBlock* block) {
    zen_kernel<Avx2>(*block);
}

void vorn_blas_repro_dgemm_kernel_zen(const narrow::ZenBlock* block) {
    zen_kernel<Avx2>(*block);
}
